/*
 * Runs the three period rules through one table. A row names the rule, both times, the end that
 * was just picked and the expected verdict: `false`, a message, or `emptied` with a message.
 */
import { expect, test } from 'vitest'
import { passage, stay, termRule } from './checks'

/**
 * `early` and `late` have passed and `future` is centuries away, so the verdicts don't depend on
 * the day of the run.
 */
const [early, late, future] = ['2024-05-01 08:00:00', '2024-05-01 09:00:00', '2999-01-01 00:00:00']
const rules = { passage, stay, term: termRule('太晚') }

test.each([
  ['passage', early, early, 'to', false],
  ['passage', '', early, 'to', false],
  ['passage', late, early, 'from', '入口时间不能大于出口时间！'],
  ['passage', late, early, 'to', '出口时间不能小于入口时间！'],
  ['passage', early, future, 'to', '出口时间不可大于当前时间'],
  ['stay', early, '', 'from', false],
  ['stay', future, '', 'from', '费用产生时间不可大于当前时间'],
  ['stay', early, early, 'from', '开始时间不能大于结束时间！'],
  ['stay', early, early, 'to', '结束时间不能小于等于开始时间！'],
  ['term', early, future, 'to', false],
  ['term', '', late, 'to', { emptied: '开始时间不能为空！' }],
  ['term', late, late, 'from', { emptied: '太晚' }],
] as const)(
  'for a cost period of type "%s" from "%s" to "%s", a change of "%s" returns %j',
  (rule, from, to, picked, verdict) => expect(rules[rule](from, to, picked)).toEqual(verdict),
)
