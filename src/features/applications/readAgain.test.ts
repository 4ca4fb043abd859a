/*
 * Checks when a second read of a record leads to a question for the user. Each case passes two
 * sets of lines to `questionIfChanged` and compares the resulting text, or `undefined` if nothing
 * needs asking.
 */
import { expect, test } from 'vitest'
import type { Lines } from '@/kit/showing/lines'
import { questionIfChanged } from './readAgain'

// Each row holds the title, the lines read first, the lines read again and the expected question.
test.each<[string, Lines, Lines, string | undefined]>([
  [
    'a number that is loaded as a string the second time does not count as a change',
    [['车辆总数', 12]],
    [['车辆总数', '12']],
    undefined,
  ],
  [
    'a value that was missing in the first response does not count as a change',
    [['申请理由', '']],
    [['申请理由', '山区调研']],
    undefined,
  ],
  [
    'a value that is missing in the second response does not count as a change',
    [['申请理由', '山区调研']],
    [['申请理由', undefined]],
    undefined,
  ],
  [
    'before sending, the user is asked about a fee that has changed from 0 to another amount',
    [['住宿费(元)：', 0]],
    [['住宿费(元)：', 333]],
    '申请内容已有更新：\n住宿费(元)：333\n是否提交？',
  ],
  [
    'before sending, the user is asked about a plate number that has changed',
    [['车牌号：', '赣A1']],
    [['车牌号：', '赣A2']],
    '申请内容已有更新：\n车牌号：赣A2\n是否提交？',
  ],
])('%s', async (_, read, now, question) => {
  const reply = await questionIfChanged(read, Promise.resolve({ ok: true, body: now }))
  // A failed reply yields `false`, which equals neither a question nor `undefined`, so it can't
  // pass unnoticed.
  expect(reply.ok && reply.body).toBe(question)
})
