/*
 * Joins the searchable list of a cost kind with its delete action. The query of the screen
 * supplies the preset filter, and a deletion gets the list's own `refresh`.
 */
import { useSearchList } from '@/kit/reading/searchList'
import { useScreen } from '@/kit/screen/screen'
import { useWrite } from '@/kit/sending/write'
import type { CostKind } from './costKind'

/** Creates the list for a kind of cost: `<CostList v-bind="frame">`, with the fields of `filter` inside. */
export function useCostList<Row extends object, Filter extends object, Form extends object>(
  kind: CostKind<Row, Filter, Form>,
) {
  const { query } = useScreen()
  const write = useWrite()
  const { presetIn, ...search } = kind.list.search()

  // Later entries win: `search` overrides `kind.list`, which overrides the empty `failed`.
  const { filter, panel, list } = useSearchList<Row, Filter>({
    failed: '',
    ...kind.list,
    ...search,
    preset: presetIn(query),
    addedIn: kind.form.screen,
  })

  // `send` is taken out, so that `texts` holds only options for `write`, where they replace the
  // defaults below.
  const { send, ...texts } = kind.deletion
  const deleteData = (row: Row) =>
    write(() => send(row), {
      ask: '是否确定删除？',
      done: '删除成功！',
      ...texts,
      refresh: list.refresh,
    })

  return { filter, frame: { kind, panel, list, deleteData } }
}
