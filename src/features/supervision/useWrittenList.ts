import { useScreenEvents, wasAnswered } from '@/kit/screen/screen'
import { useWrite } from '@/kit/sending/write'
import type { Reply } from '@/outside/backend'
import type { RouteName } from '@/shell/navigation'

/** Reloads a list after the user has added a record in `form`. Returns a function that deletes a record. */
export function useWrittenList<Row>(
  list: { restart: () => unknown; refresh: () => unknown },
  about: {
    form: RouteName
    remove: (row: Row) => Promise<Reply<unknown>>
  },
) {
  const write = useWrite()
  useScreenEvents({ entered: (from) => void (from === about.form && wasAnswered() && list.restart()) })

  return (row: Row) =>
    write(() => about.remove(row), {
      ask: '是否确定删除？',
      done: '删除成功',
      refused: '删除失败',
      refresh: list.refresh,
    })
}
