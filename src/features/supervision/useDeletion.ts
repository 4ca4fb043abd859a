import { useWrite } from '@/kit/sending/write'
import type { Reply } from '@/outside/backend'

/** Returns a function that deletes a record of a list, after a confirmation. */
export function useDeletion<Row>(remove: (row: Row) => Promise<Reply<unknown>>, refresh: () => unknown) {
  const write = useWrite()

  return (row: Row) =>
    write(() => remove(row), {
      ask: '是否确定删除？',
      done: '删除成功',
      refused: '删除失败',
      refresh,
    })
}
