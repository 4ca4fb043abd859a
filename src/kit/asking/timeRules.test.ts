/*
 * Checks period rules by calling them with a start, an end and a trigger. Each row names its rule
 * by a key of `rules`, so a further rule needs an entry there first.
 */
import { expect, test } from 'vitest'
import { endRequired, inOrder, inOrderOnSearch, requiredEndAfterStart } from './timeRules'

/**
 * The rules compare these as strings, which works because ISO dates sort in time order.
 */
const [early, late] = ['2026-09-05', '2026-10-01']
const rules = {
  inOrder: inOrder(),
  endRequired: endRequired(),
  requiredEndAfterStart: requiredEndAfterStart('申请'),
  inOrderOnSearch,
}

test.each([
  ['inOrder', late, early, 'from', '开始时间不能大于结束时间！'],
  ['inOrder', late, early, 'to', '结束时间不能小于开始时间！'],
  ['inOrder', late, late, 'to', undefined],
  ['inOrder', late, '', 'from', undefined],
  ['inOrder', '', early, 'to', undefined],
  ['requiredEndAfterStart', late, early, 'from', undefined],
  ['requiredEndAfterStart', late, late, 'to', undefined],
  ['requiredEndAfterStart', '', early, 'to', { emptied: '申请开始时间不能为空！' }],
  ['requiredEndAfterStart', late, early, 'to', { emptied: '申请结束时间不能小于申请开始时间！' }],
  ['requiredEndAfterStart', late, early, 'search', undefined],
  ['requiredEndAfterStart', early, '', 'search', '申请结束时间不能为空！'],
  ['endRequired', early, '', 'search', '结束时间不能为空！'],
  ['endRequired', '', early, 'search', undefined],
  ['endRequired', late, early, 'to', '结束时间不能小于开始时间！'],
  ['inOrderOnSearch', late, early, 'to', undefined],
  ['inOrderOnSearch', late, early, 'search', '开始时间不可大于结束时间'],
] as const)(
  'the rule %s, for the period "%s" to "%s" and triggered by "%s", returns %j',
  (rule, from, to, asked, verdict) => {
    // An accepting rule may return `false` or `undefined`, and `||` maps both to `undefined`:
    // `inOrder` gives `false` for two equal dates.
    expect(rules[rule](from, to, asked) || undefined).toEqual(verdict)
  },
)
