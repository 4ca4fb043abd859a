import { asPage, type Listed } from '@/kit/pagedList'
import { post } from '@/outside/backend'

/** How often somebody's service got one to five stars. */
export interface Ratings {
  /** Or a driver's. */
  companyName: string
  veryBad: number
  bad: number
  general: number
  good: number
  veryGood: number
}

export const countRatings = (
  analysisType: string,
  filter: Record<'companyName' | 'startTime' | 'endTime', string>,
  page: number,
  pageSize: number,
) =>
  asPage(
    post<Listed<Ratings>>('/api/serviceQuality/query', {
      analysisType,
      ...filter,
      pageNum: page + 1,
      pageSize,
      isExport: 0,
    }),
  )
