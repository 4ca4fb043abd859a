import type { Paging } from '@/kit/reading/pagedList'
import { type Filtering, useSearchList } from '@/kit/reading/searchList'
import type { InsuranceRow } from './records'

export const defaultSearch = { carNo: '', startTime: '', endTime: '' }
type Search = typeof defaultSearch

/** Creates a list of insurances. "重置" doesn't search. A pull-to-refresh only searches with a valid filter. */
export const useInsuranceList = <Filter extends Search>(
  options: Filtering<Filter> & Pick<Paging<InsuranceRow, NoInfer<Filter>>, 'load'>,
) =>
  useSearchList<InsuranceRow, Filter>({
    wait: 0,
    failed: '查询失败',
    onReset: ({ clear }) => clear(),
    onPull: ({ passes, search }) => passes() && search(),
    ...options,
  })
