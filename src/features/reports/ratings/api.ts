import { asPage, formPage, type Listed } from '@/kit/reading/pagedList'
import { mapBody, post } from '@/outside/backend'
import { dataOrCode, dataOrNoError } from '@/outside/success'

/** Number of ratings by grade, from one star (`veryBad`) to five stars (`veryGood`). */
export interface Ratings {
  /** The name of a driver, if drivers are rated. */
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
    post<Listed<Ratings>>(
      '/api/serviceQuality/query',
      { analysisType, ...filter, pageNum: page + 1, pageSize, isExport: 0 },
      { success: dataOrCode },
    ),
  )

/** Ratings in the older reports, which name the grades by their number of stars. */
export interface Scores {
  groupName: string
  one: number
  two: number
  three: number
  four: number
  five: number
}

const asRatings = ({ groupName, one, two, three, four, five }: Scores): Ratings => ({
  companyName: groupName,
  veryBad: one,
  bad: two,
  general: three,
  good: four,
  veryGood: five,
})

export const countScores = (
  report: string,
  filter: Record<'groupName' | 'startTime' | 'endTime', string>,
  page: number,
  size: number,
) =>
  mapBody(
    formPage<Scores>(`Report/${report}.aspx`, filter, page, size, dataOrNoError),
    ({ rows, ...rest }) => ({
      ...rest,
      rows: rows?.map(asRatings),
    }),
  )
