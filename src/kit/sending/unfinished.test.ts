import { expect, test, vi } from 'vitest'
import { type Findings, judge, type Unfinished } from './unfinished'

vi.mock('../screen/screen', () => ({}))
vi.mock('../showing/messages', () => ({}))

const decision = (name: string, more: Partial<Unfinished> = {}): Unfinished => ({
  ...{ taskId: 'T', processInstanceId: 'P', opinion: '可以', comment: '可以', sentAt: 0 },
  line: { name, lineKey: name },
  write: {
    ...{ method: 'PUT', path: '/api/things', data: {}, success: 'anyReply' },
    reading: { method: 'GET', path: '/api/things/1', data: undefined, success: 'recordPresent' },
    members: ['status', 'decidedAt'],
  },
  held: ['0', ''],
  ...more,
})
const lost = decision('同意')
const completed = decision('同意', { isCompleted: true })
const returned = decision('退回', { isCompleted: true })

const step = (assigneeName: string, comment: string, minute: number, more = {}) => ({
  ...{ name: '审批', assigneeName, comment, startTime: `2026-03-18 09:0${minute}:00` },
  ...more,
})
const filing = step('李明', '提交申请', 0)
const own = step('张伟', '可以', 1)
const later = step('刘洋', '不行', 2)
const waiting = step('张伟', '', 2, { active: true })
const asBefore = { status: 0, decidedAt: null }
const goneOn = { status: '5', decidedAt: '2026-03-18 10:00:00' }

test.each<[string, Unfinished[], Findings, string]>([
  ['a record that nobody has touched', [completed], { history: [filing, own], record: asBefore }, 'own 同意'],
  ['a record with which others went on', [completed], { history: [filing, own], record: goneOn }, 'gone'],
  ['a record that is no more', [completed], { history: [filing, own], record: null }, 'gone'],
  ['a record that does not come', [completed], { history: [filing, own] }, 'unread 同意'],
  ['a record that is refused', [completed], { history: [filing, own], record: false }, 'unread 同意'],
  [
    'a record that was not shown before either',
    [{ ...completed, isHidden: true }],
    { history: [filing, own], record: null },
    'hidden 同意',
  ],
  [
    'a record that was not shown before, and does not come now',
    [{ ...completed, isHidden: true }],
    { history: [filing, own] },
    'unread 同意',
  ],
  ['a history that does not come', [completed], { record: asBefore }, 'unread 同意'],
  ['a history that is refused', [completed], { history: [], record: asBefore }, 'own 同意'],
  [
    'what was returned and sent again reads as before',
    [completed],
    { history: [own, later], record: asBefore },
    'gone',
  ],
  [
    'only the completion that the server has taken counts',
    [lost, returned],
    { history: [filing, own], record: asBefore },
    'own 退回',
  ],
  [
    'a former version knew no members',
    [{ ...completed, held: undefined }],
    { history: [own], record: asBefore },
    'gone',
  ],
  ['a lost one that arrived', [lost], { lines: [], history: [own, filing], record: asBefore }, 'own 同意'],
  [
    'the same words on a second phone',
    [lost],
    { lines: [], history: [filing, own], record: { ...goneOn, status: 2 } },
    'gone',
  ],
  [
    'a lost one that never arrived',
    [lost],
    { lines: [{ name: '同意' }], history: [filing, waiting] },
    'open',
  ],
  [
    'a lost one that somebody else forestalled',
    [lost],
    { lines: [], history: [filing, later], record: asBefore },
    'gone',
  ],
  [
    'an earlier step with the same words, and no word on this one',
    [lost],
    { history: [own, waiting], record: asBefore },
    'unknown',
  ],
  ['a lost one while no history comes', [lost], { lines: [], record: asBefore }, 'unknown'],
  [
    'two lost ones in the same words',
    [lost, decision('退回')],
    { lines: [], history: [filing, own], record: asBefore },
    'unknown',
  ],
  [
    'an engine that tells the line',
    [lost, decision('退回')],
    { lines: [], history: [filing, { ...own, lineKey: '退回' }], record: asBefore },
    'own 退回',
  ],
])('%s', (_, sent, findings, expected) => {
  const standing = judge(sent, '张伟', findings)
  expect('decision' in standing ? `${standing.is} ${standing.decision.line.name}` : standing.is).toBe(
    expected,
  )
})
