/*
 * Checks how `standingOf` judges a stored decision from up to three replies: the task's open
 * lines, the process history and the record. Each case fills the shared `read` object, which the
 * mocked requests turn into replies, then compares the resulting standing. The real `latestSteps`,
 * `valuesOf` and `isUnanswered` logic stays in play, because the mocks replace only the requests.
 */
import { expect, test, vi } from 'vitest'
import type { HistoryEntry } from './task'
import { type Unfinished, unfinishedDecisions } from './unfinished'

/**
 * Hoisted because vitest moves `vi.mock` calls above the imports, and their factories refer to
 * this object.
 */
const read = vi.hoisted(() => ({
  lines: undefined as object[] | 'error' | undefined,
  history: undefined as object[] | undefined,
  record: undefined as object | undefined,
}))
/**
 * `undefined` gives a failure without a status, which counts as no answer; 'error' gives one with
 * status 500. An empty array is truthy, so `lines: []` is a successful reply that offers no
 * decisions.
 */
const replyOf = async (body: unknown) =>
  body && body !== 'error' ? { ok: true, body } : { ok: false, refused: false, status: body && 500 }

// Empty modules suffice while the tests call only `standingOf`. A test that reaches `finishAll`
// needs `noteLateWrite` and the message functions here.
vi.mock('../screen/screen', () => ({}))
vi.mock('../showing/messages', () => ({}))
vi.mock('@/outside/storage', () => ({ persistent: { read: () => '张伟' } }))
vi.mock('@/outside/backend', async (original) => ({
  ...(await original<object>()),
  sendPrepared: () => replyOf(read.record),
}))
vi.mock('./task', async (original) => ({
  ...(await original<object>()),
  readWorkflowLines: () => replyOf(read.lines),
  readHistory: () => replyOf(read.history),
}))

/**
 * `held` follows the order of `members`: status was '0' and kind '1' before the write, which sends
 * '4' and '1'. A status of 0 or 4 is therefore expected, while a kind of '6' means somebody else
 * changed the record.
 */
const lost: Unfinished = {
  taskId: 'T',
  processInstanceId: 'P',
  opinion: '可以',
  sentAt: 0,
  line: { name: '同意' },
  write: {
    method: 'PUT',
    path: '/api/things',
    data: { status: 4, kind: '1' },
    success: 'anyReply',
    reading: { method: 'GET', path: '/api/things/1', data: undefined, success: 'recordPresent' },
    members: ['status', 'kind'],
  },
  held: ['0', '1'],
}
/**
 * With `isCompleted`, the lines aren't requested, so these cases leave `lines` out.
 */
const confirmed = { ...lost, isCompleted: true }

/**
 * `second` sets the order in time. The cases list steps both oldest first and newest first, so the
 * result must not depend on their position in the array.
 */
const step = (assigneeName: string, second: number, active = false): HistoryEntry => ({
  name: '审批',
  assigneeName,
  active,
  startTime: `2026-03-18 09:00:0${second}`,
})
const filing = step('李明', 0)
const own = step('张伟', 1)
const next = step('刘洋', 2)
const record = { status: 0, kind: '1' }

test.each<[string, Unfinished, Partial<typeof read>, string | undefined]>([
  [
    'after a lost response, the task is still open if the server still offers decisions for it',
    lost,
    { lines: [{}], history: [filing], record },
    'open',
  ],
  [
    'after a lost response, the decision has arrived if the user is the latest approver in the history',
    lost,
    { lines: [], history: [own, filing], record },
    'own',
  ],
  [
    'after a lost response, another user has decided if the history names them as the latest approver',
    lost,
    { lines: [], history: [filing, next], record },
    'overtaken',
  ],
  [
    'after a lost response, the result is unknown if the task cannot be loaded',
    lost,
    { history: [filing, own], record },
    undefined,
  ],
  [
    'if loading the task fails with a server error, the result is unknown unless the user is the latest approver',
    lost,
    { lines: 'error', history: [filing], record },
    undefined,
  ],
  [
    'if loading the task fails with a server error, the decision has arrived if the user is the latest approver',
    lost,
    { lines: 'error', history: [own], record },
    'own',
  ],
  [
    'a confirmed decision is still the latest one while the next step is open',
    confirmed,
    { history: [filing, own, step('刘洋', 2, true)], record },
    'own',
  ],
  [
    'a confirmed decision is no longer the latest one if another user has completed the next step',
    confirmed,
    { history: [filing, own, next], record },
    'overtaken',
  ],
  [
    'a confirmed decision is still the latest one even if the history uses other names for the users',
    confirmed,
    { history: [step('zhangwei', 1)], record },
    'own',
  ],
  [
    'a confirmed decision is still the latest one if the record contains its values',
    confirmed,
    { history: [own], record: { status: '4', kind: 1 } },
    'own',
  ],
  [
    'a confirmed decision is no longer the latest one if another user has changed the record',
    confirmed,
    { history: [own], record: { status: 0, kind: '6' } },
    'overtaken',
  ],
  [
    'for an automatic retry, the state of a confirmed decision is unknown if its record cannot be loaded',
    confirmed,
    { history: [filing, own] },
    undefined,
  ],
  [
    'the state of a confirmed decision is unknown if its history cannot be loaded',
    confirmed,
    { record },
    undefined,
  ],
])('%s', async (_, decision, found, expected) => {
  // `read` is shared by all cases, so each reply is reset explicitly; otherwise one left out would
  // keep the previous case's value.
  Object.assign(read, { lines: undefined, history: undefined, record: undefined, ...found })
  expect(await unfinishedDecisions().standingOf(decision, true)).toBe(expected)
})

test('for a retry by the user, the state of a decision is known even if its record cannot be loaded', async () => {
  // Without the second argument, `needsRecord` is false and a missing record doesn't turn 'own'
  // into `undefined`.
  Object.assign(read, { lines: [], history: [filing, own], record: undefined })
  expect(await unfinishedDecisions().standingOf(lost)).toBe('own')
})
