/*
 * Checks the shared helpers for times, search periods, coordinates, patterns and file names by
 * calling them directly. The error notice is replaced by a mock, which the period test inspects.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { constant } from './constant'
import { publicFun } from './publicFun'
import { toast } from './showing/messages'

vi.mock('./showing/messages', () => ({ toast: { failed: vi.fn() } }))
// Calls recorded in one test would otherwise still count in the next.
beforeEach(() => vi.clearAllMocks())

test('times are formatted, and text that is not a time stays unchanged', () => {
  // Months count from 0 in this constructor, so 2 is March.
  const date = new Date(2021, 2, 5, 9, 7, 4)
  expect(publicFun.timeTypeChange(date)).toBe('2021-03-05 09:07')
  expect(publicFun.timeTypeChange2(date)).toBe('2021-03-05 09:07:04')
  expect(publicFun.dateFormat('YYYY-mm-dd HH:MM:SS', date)).toBe('2021-03-05 09:07:04')
  expect(publicFun.dateFormat('m/d', date)).toBe('3/5')
  expect(['', '待定'].map(publicFun.formatTimeShort)).toEqual(['', '待定'])
  // 01:07:04 UTC plus 8 hours is 09:07:04, whatever the time zone of the machine. A missing value
  // counts as instant 0.
  expect(publicFun.renderTime('2021-03-05T01:07:04Z')).toBe('2021-03-05 09:07:04')
  expect(publicFun.renderTime(undefined)).toBe('1970-01-01 08:00:00')
})

test('a search period of more than seven days shows an error', () => {
  // Exactly seven days is still allowed, since only a longer difference returns true.
  expect(publicFun.checkTimeInterval('2021-03-01 00:00:00', '2021-03-08 00:00:00')).toBe(false)
  expect(toast.failed).not.toHaveBeenCalled()
  expect(publicFun.checkTimeInterval('2021-03-01 00:00:00', '2021-03-08 00:00:01')).toBe(true)
  expect(toast.failed).toHaveBeenCalledWith('查询间隔时间不能超过7天！')
})

test('coordinates inside China are converted for the street maps, and others stay unchanged', () => {
  expect(publicFun.transform(10, 50)).toEqual([10, 50])
  const [lng, lat] = publicFun.transform(104.0657, 30.6595)
  expect(lng).toBeCloseTo(104.06822, 4)
  expect(lat).toBeCloseTo(30.65711, 4)
})

test.each([
  [constant.mobileReg, '19912345678', true],
  [constant.mobileReg, '12912345678', false],
  [constant.VinReg, 'LSVAA4182E2184847', true],
  [constant.VinReg, 'LSVAA4182E218484', false],
  [constant.carNoReg, '川A12345', true],
  [constant.carNoReg, '川AD12345', true],
  [constant.carNoReg, '川Aab345', false],
])('the pattern %s accepts %s: %s', (pattern, text, accepted) => {
  expect(pattern.test(text)).toBe(accepted)
})

// A name without a dot is taken whole as its ending, because `lastIndexOf` gives -1 and the slice
// then starts at 0.
test.each([
  ['scan.PDF', true],
  ['scan.gif', false],
  ['png', true],
])('a file named %s may be uploaded: %s', (name, allowed) => {
  expect(publicFun.beforeFileUpload({ name })).toBe(allowed)
})
