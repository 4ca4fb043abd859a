import { beforeEach, expect, test, vi } from 'vitest'
import { type Prepared, prepare, type Reply } from '@/outside/backend'
import { useApproval } from './approval'

/**
 * Hoisted because vi.mock factories move above the imports and could not reach an ordinary
 * constant.
 */
const world = vi.hoisted(() => ({
  sent: [] as string[],
  replies: [] as unknown[],
  history: [] as object[] | undefined,
  stored: new Map([['name', '张伟']]),
  said: '',
}))
vi.mock('@/outside/backend', async (original) => ({
  ...(await original<object>()),
  // Replies are used up in order; once the queue is empty, every further request succeeds.
  sendPrepared: async ({ path }: Prepared) => (world.sent.push(path), world.replies.shift() ?? { ok: true }),
}))
vi.mock('@/outside/storage', () => ({
  persistent: {
    read: (key: string) => world.stored.get(key) ?? '',
    write: (key: string, text: string) => world.stored.set(key, text),
    remove: (key: string) => world.stored.delete(key),
  },
}))
vi.mock('./task', async (original) => ({
  ...(await original<object>()),
  readTask: async () => ({ ok: true }),
  // Compares by identity, so only a history holding the `waiting` object itself makes this read
  // fail. Otherwise it succeeds with no lines, which lookAgain takes as a closed task.
  readWorkflowLines: async () => ({ ok: !world.history?.includes(waiting), body: [] }),
  readHistory: async () => ({ ok: Boolean(world.history), body: world.history }),
}))
vi.mock('../screen/screen', () => ({
  // While isShown is true, save never reaches for noteLateWrite, which this mock does not provide.
  useScreen: () => ({ query: { taskId: 'T' }, isShown: () => true, mayWrite: () => true, goBack() {} }),
}))
vi.mock('../showing/messages', () => {
  const say = (text: string) => void (world.said = text)
  return { toast: Object.assign(say, { done: say, failed: say }), agrees: async () => true }
})
vi.mock('@/shell/navigation', () => ({}))

const taken: Reply<unknown> = { ok: true, body: true }
const refused: Reply<unknown> = { ok: false, refused: true, body: {} }
/**
 * Without a status, completeTask counts it as 500, which is not below 500, so it consults the
 * history instead of forgetting the decision.
 */
const lost: Reply<unknown> = { ok: false, refused: false }
const filing = { assigneeName: '李明', comment: '', startTime: '2026-03-18 09:00:00' }
const own = { assigneeName: '张伟', comment: '可以', startTime: '2026-03-18 09:05:00' }
const other = { assigneeName: '刘洋', comment: '不行', startTime: '2026-03-18 09:05:00' }
const later = { ...other, startTime: '2026-03-18 09:10:00' }
/** The line was too weak to ask whether this one is still open. */
const waiting = { assigneeName: '张伟', startTime: '2026-03-18 09:10:00', active: true }

// All cases share task T, so a decision kept by one must not count as an earlier try in the next.
beforeEach(() => void world.stored.delete('unfinished-'))

// A history tells who said what and when, in an order of the engine's own.
test.each([
  ['a refused letter', [refused], [], 2, 'letter letter complete write', '操作成功'],
  ['a refused completion', [taken, refused], [], 2, 'letter complete complete write', '操作成功'],
  ['a lost completion that arrived', [taken, lost], [own, filing], 1, 'letter complete write', '操作成功'],
  [
    'one that somebody else forestalled',
    [taken, lost],
    [other, filing],
    1,
    'letter complete',
    '该任务已处理',
  ],
  ['one that a later step has overtaken', [taken, lost], [own, later], 1, 'letter complete', '该任务已处理'],
  [
    'a lost one after an earlier step with the same words',
    [taken, lost],
    [own, waiting],
    1,
    'letter complete',
    '网络连接错误',
  ],
  [
    'a lost one while no history comes',
    [taken, lost],
    undefined,
    2,
    'letter complete complete write',
    '操作成功',
  ],
  [
    'a record refused once, while no history comes',
    [taken, taken, refused],
    undefined,
    2,
    'letter complete write write',
    '操作成功',
  ],
])('%s', async (_, replies, history, taps, sent, lastWords) => {
  Object.assign(world, { sent: [], replies, history })
  const call = (path: string) => () => prepare('POST', path, {})
  const { opinion, decide } = useApproval({
    read: { id: 1 },
    before: call('letter'),
    complete: call('complete'),
    write: call('write'),
  })
  opinion.value = own.comment
  // Awaiting each tap frees the task in inHand; overlapping taps would be turned away.
  for (let tap = 0; tap < taps; tap++) await decide({ name: '通过' })
  expect(world.sent.join(' ')).toBe(sent)
  expect(world.said).toContain(lastWords)
})
