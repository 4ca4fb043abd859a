/*
 * Checks the verdict on a sent decision against staged server answers about its lines, history and
 * record. Storage and requests are mocked, and the mocks look into the shared `read` object only
 * when called, so a test fills it first. In the table, an expected `undefined` means that the
 * answers settle nothing.
 */
import { expect, test, vi } from 'vitest'
import type { HistoryEntry } from './task'
import { type Unfinished, unfinishedDecisions } from './unfinished'

/**
 * Vitest moves `vi.mock` above the imports. `vi.hoisted` creates this object equally early, so the
 * factories can refer to it.
 */
const read = vi.hoisted(() => ({
  lines: undefined as object[] | 'error' | undefined,
  history: undefined as object[] | undefined,
  record: undefined as object | undefined,
}))
/**
 * Three outcomes: 'error' becomes status 500, `undefined` a failure without a status, like a lost
 * response, and anything else a success. An empty array is truthy, so `[]` is a successful answer
 * with nothing in it.
 */
const replyOf = async (body: unknown) =>
  body && body !== 'error' ? { ok: true, body } : { ok: false, refused: false, status: body && 500 }

vi.mock('../screen/screen', () => ({}))
vi.mock('../showing/messages', () => ({}))
// Every key reads as this one name, so steps that carry it count as the user's own.
vi.mock('@/outside/storage', () => ({ persistent: { read: () => '张伟' } }))
// The other exports stay real, so replies and codes are compared as in the app.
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
 * `held` follows the order of `members`: status was '0' and kind '1' before the write, which would
 * set status to 4.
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
const confirmed = { ...lost, isCompleted: true }

/**
 * `second` must be a single digit, because a 0 precedes it. It puts the steps in order of time.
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
/**
 * Equals `held` once its values are turned into strings, so it stands for a record nobody has
 * written yet.
 */
const record = { status: 0, kind: '1' }

test.each<[string, Unfinished, Partial<typeof read>, string | undefined]>([
  ['its task still offers lines', lost, { lines: [{}], history: [filing], record }, 'open'],
  ['the completion arrived', lost, { lines: [], history: [own, filing], record }, 'own'],
  ['somebody else completed the task', lost, { lines: [], history: [filing, next], record }, 'overtaken'],
  ['there is no response for the lines', lost, { history: [filing, own], record }, undefined],
  ['the lines of an open task are refused', lost, { lines: 'error', history: [filing], record }, undefined],
  ['the lines of a completed task are refused', lost, { lines: 'error', history: [own], record }, 'own'],
  ['the next step is open', confirmed, { history: [filing, own, step('刘洋', 2, true)], record }, 'own'],
  ['the next step is completed', confirmed, { history: [filing, own, next], record }, 'overtaken'],
  ['users have other names in the history', confirmed, { history: [step('zhangwei', 1)], record }, 'own'],
  ['the record was written', confirmed, { history: [own], record: { status: '4', kind: 1 } }, 'own'],
  ['others wrote the record', confirmed, { history: [own], record: { status: 0, kind: '6' } }, 'overtaken'],
  ['the record is unreadable', confirmed, { history: [filing, own] }, undefined],
  ['the history is unreadable', confirmed, { record }, undefined],
])('%s', async (_, decision, found, expected) => {
  // Resets all three first, because `read` is shared. What a case leaves out then counts as
  // unanswered.
  Object.assign(read, { lines: undefined, history: undefined, record: undefined, ...found })
  expect(await unfinishedDecisions().standingOf(decision, true)).toBe(expected)
})

test('a tap goes on without the record', async () => {
  Object.assign(read, { lines: [], history: [filing, own], record: undefined })
  expect(await unfinishedDecisions().standingOf(lost)).toBe('own')
})
