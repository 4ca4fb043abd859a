/*
 * Drives the paged list by hand, without a server or a screen. Requests land in `asked` in the
 * order they were sent and stay open until a test calls `answer`, so replies can come late or out
 * of order. Timers are fake, so the wait before a further page passes only when a test advances
 * it. The last table checks `asPage` alone, which turns raw responses into pages.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import type { Reply } from '@/outside/backend'
import { asPage, type Listed, type Page, usePagedList } from './pagedList'

vi.mock('../showing/messages', () => ({ toast: vi.fn() }))
// The callback handed to it never runs here, so no return to the screen triggers a refresh.
vi.mock('../screen/screen', () => ({ useScreenCache: vi.fn() }))
vi.useFakeTimers()

type Row = { id: number }
const asked: { filter: string; page: number; answer: (reply: Reply<Page<Row>>) => Promise<void> }[] = []
let typed = ''

const pageOf = (ids: number[], total: number): Reply<Page<Row>> => ({
  ok: true,
  body: { rows: ids.map((id) => ({ id })), total },
})
const lost: Reply<Page<Row>> = { ok: false, refused: false }
const refused: Reply<Page<Row>> = { ok: false, refused: true, body: {} }

function makeList() {
  // The list registers its clean-up in this scope. It also starts its first search at once, so
  // `asked[0]` exists as soon as this returns.
  return effectScope().run(() =>
    usePagedList<Row, string>({
      size: 2,
      filter: () => typed,
      load: (filter, page) =>
        new Promise((resolve) =>
          asked.push({
            filter,
            page,
            answer: async (reply) => {
              resolve(reply)
              // Lets the promise callbacks run, so that the list has taken in the reply before the
              // test goes on.
              await vi.advanceTimersByTimeAsync(0)
            },
          }),
        ),
    }),
  )!
}

async function scrollToEnd(list: { more: () => void }) {
  list.more()
  await vi.advanceTimersByTimeAsync(500)
}

beforeEach(() => {
  asked.length = 0
  typed = '川A'
})

test('scrolling loads further pages with the filter of the first page, until all rows are loaded', async () => {
  const list = makeList()
  await asked[0].answer(pageOf([1, 2], 3))
  typed = '川B'
  await scrollToEnd(list)
  await asked[1].answer(pageOf([3], 3))
  // The list is finished with 3 of 3 rows, so this scroll must send nothing.
  await scrollToEnd(list)
  expect(asked.map(({ filter, page }) => [filter, page])).toEqual([
    ['川A', 0],
    ['川A', 1],
  ])
  expect(list.rows.map((row) => row.id)).toEqual([1, 2, 3])
  expect(list.finished).toBe(true)
})

test('if the last page is empty after a refresh, the total is the number of remaining rows', async () => {
  const list = makeList()
  await asked[0].answer(pageOf([1, 2], 3))
  await scrollToEnd(list)
  await asked[1].answer(pageOf([3], 3))
  // With 2 rows a page, row 2 is on page 1, so only that page is reloaded.
  list.shows(2, 2)
  void list.refresh()
  await asked[2].answer({ ok: true, body: { total: 0 } })
  expect([list.rows.length, list.total]).toEqual([2, 2])
})

test('a list also ends after its last page if the response has a number of pages but no total', async () => {
  const list = makeList()
  const names = (pages: number) =>
    asPage(Promise.resolve({ ok: true, body: { list: [{ id: 1 }], pages } }), (body) => [
      body.list,
      undefined,
      body.pages,
    ])
  // The missing total becomes 0, which must not end the list when a number of pages is given: 1 of
  // 2 is read here.
  await asked[0].answer(await names(2))
  expect(list.finished).toBe(false)
  await scrollToEnd(list)
  await asked[1].answer(await names(2))
  expect(list.finished).toBe(true)
})

test('a late response to an older search does not change the list', async () => {
  const list = makeList()
  typed = '川B'
  void list.restart()
  await asked[1].answer(pageOf([9], 1))
  await asked[0].answer(pageOf([1, 2], 8))
  expect(list.rows).toEqual([{ id: 9 }])
  expect(list.finished).toBe(true)
})

test.each([lost, refused])(
  'if a page cannot be loaded (refused by the server: $refused), scrolling retries only after a refresh',
  async (failure) => {
    const list = makeList()
    await asked[0].answer(pageOf([1, 2], 5))
    await scrollToEnd(list)
    await asked[1].answer(failure)
    expect(list.rows).toHaveLength(2)
    // Sends nothing, as the list is broken. The refresh then reloads page 0 and drops any later
    // pages, so the next scroll asks for page 1 again.
    await scrollToEnd(list)
    void list.refresh()
    await asked[2].answer(pageOf([1, 2], 5))
    await scrollToEnd(list)
    expect(asked.map((request) => request.page)).toEqual([0, 1, 0, 1])
  },
)

test('a refresh replaces all visible pages at once, or none of them if a request fails', async () => {
  const list = makeList()
  const ids = () => list.rows.map((row) => row.id)
  await asked[0].answer(pageOf([1, 2], 5))
  await scrollToEnd(list)
  await asked[1].answer(pageOf([3, 4], 5))
  typed = '川B'
  // Row 9 would be on page 4, but the list holds only pages 0 and 1, so a refresh asks for these
  // two.
  list.shows(0, 9)

  void list.refresh()
  await asked[2].answer(pageOf([2, 3], 4))
  await asked[3].answer(lost)
  expect(ids()).toEqual([1, 2, 3, 4])

  void list.refresh()
  // The second page answers first, and nothing may change until both have arrived.
  await asked[5].answer(pageOf([4, 5], 4))
  expect(ids()).toEqual([1, 2, 3, 4])
  await asked[4].answer(pageOf([2, 3], 4))
  expect(ids()).toEqual([2, 3, 4, 5])
  expect(list.finished).toBe(true)
  expect(asked.map(({ filter }) => filter)).not.toContain('川B')

  // Row 2 is the first of page 1, so page 0 is neither requested nor changed.
  list.shows(2, 9)
  void list.refresh()
  await asked[6].answer(pageOf([5], 3))
  expect(ids()).toEqual([2, 3, 5])
  expect(asked.slice(6)).toMatchObject([{ page: 1 }])
})

test.each([
  [
    { ok: true, body: { data: [1], recordsTotal: '21' } },
    { rows: [1], total: 21 },
  ],
  [
    { ok: true, body: { data: [1], totalSize: 3 } },
    { rows: [1], total: 3 },
  ],
  [{ ok: true, body: {} }, { total: 0 }],
  [{ ok: true, body: { code: '0', data: {} } }, { total: 0 }],
  [{ ok: true, body: { code: '500', data: { line: 7 } } }, false],
  [{ ok: false, refused: true, body: '' }, { total: 0 }],
  [{ ok: false, refused: true, body: { code: '500' } }, false],
  [{ ok: false, refused: false }, false],
])('the response %j gives the page %j (false if the request failed)', async (reply, page) => {
  const read = await asPage(Promise.resolve(reply as Reply<Listed<number>>))
  // A failed reply gives false here. `toEqual` ignores keys that are undefined, such as missing
  // rows or a missing number of pages.
  expect(read.ok && read.body).toEqual(page)
})
