/*
 * Checks which label and number `quotaLines` yields for the list card and the detail view.
 */
import { expect, test, vi } from 'vitest'
import { adjustmentDetail, adjustments } from './adjustment'
import type { AdjustmentRow } from './records'

vi.mock('@/shell/navigation', () => ({}))
vi.mock('./api', () => ({ adjustmentLists: () => ({}) }))

// Without a quota, the list falls back to `carTotalSize`, 12, and the detail view to its argument,
// 14. A quota of 0 is shown as '0'.
test.each([
  [undefined, '0', '现有编制数', 12, 14],
  ['', '2', '现有编制数', 12, 14],
  [0, '0', '现有编制数', '0', '0'],
  [30, '2', '原编制数', '30', '30'],
])(
  'the quota "%s" of a request with status %s appears under "%s" as %s in the list and %s in the detail view',
  (told, status, label, listed, shown) => {
    const request = { adjustType: '2', approveStatus: status, carTotalSize: 12, nowestablishmentCount: told }
    const row = request as AdjustmentRow
    expect(adjustments('2').card(row).lines).toContainEqual([label, listed])
    expect(adjustmentDetail(row, 14).head).toContainEqual([label, shown])
  },
)
