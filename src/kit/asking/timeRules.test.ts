import { expect, test } from 'vitest'
import { endFits, endGiven, inOrder, orderedInTheEnd } from './timeRules'

const [early, late] = ['2026-09-05', '2026-10-01']
const rules = { inOrder: inOrder(), endGiven: endGiven(), endFits: endFits('申请'), orderedInTheEnd }

test.each([
  ['inOrder', late, early, 'from', '开始时间不能大于结束时间！'],
  ['inOrder', late, early, 'to', '结束时间不能小于开始时间！'],
  ['inOrder', late, late, 'to', undefined],
  ['inOrder', late, '', 'from', undefined],
  ['inOrder', '', early, 'to', undefined],
  ['endFits', late, early, 'from', undefined],
  ['endFits', late, late, 'to', undefined],
  ['endFits', '', early, 'to', { emptied: '申请开始时间不能为空！' }],
  ['endFits', late, early, 'to', { emptied: '申请结束时间不能小于申请开始时间！' }],
  ['endFits', late, early, 'search', undefined],
  ['endFits', early, '', 'search', '申请结束时间不能为空！'],
  ['endGiven', early, '', 'search', '结束时间不能为空！'],
  ['endGiven', '', early, 'search', undefined],
  ['endGiven', late, early, 'to', '结束时间不能小于开始时间！'],
  ['orderedInTheEnd', late, early, 'to', undefined],
  ['orderedInTheEnd', late, early, 'search', '开始时间不可大于结束时间'],
] as const)('%s from "%s" to "%s", asked for %s', (rule, from, to, asked, verdict) => {
  expect(rules[rule](from, to, asked) || undefined).toEqual(verdict)
})
