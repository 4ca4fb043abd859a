/*
 * Counts star ratings for each leasing company, insurer, repair shop or driver. `ratingsOf` turns
 * the different records into plain `Rating` objects, `countRatings` filters them and `counted`
 * tallies them by name. The newer route returns these rows directly; the older pages fix the type
 * by their address, pad the dates and rename the columns with `asScores`.
 */
import type { Ratings, Scores } from '../../../src/features/reports/ratings/api.ts'
import { codeTable } from '../../core/codeTable.ts'
import { organisation } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { filter, formPage, includes, notAfter, notBefore, page, type Query } from '../../core/queries.ts'
import { Refusal } from '../../core/refusal.ts'
import { withPermission } from '../../core/rights.ts'
import { maySeeOrg, type User } from '../../core/users.ts'
import { outingsOf } from '../fleet/index.ts'
import { insurances, withCurrentStatus } from '../insurance/insurances.ts'
import { findRentals } from '../lease/reports.ts'
import { maintenances } from '../maintenance/applications.ts'

/** A service rating of one to five stars. `time` is the date of the service. */
interface Rating {
  name?: string
  /**
   * Null, missing or 0 means not rated, and `countRatings` drops such entries.
   */
  stars?: number | null
  time?: string
}

/** Reads the ratings by `analysisType`: leasing companies, insurers, repair shops, drivers. */
const ratingsOf: Record<string, ((platform: Platform, user: User) => Rating[]) | undefined> = codeTable({
  0: (platform, user) =>
    findRentals(platform, user, {}).map(({ sent, trip }) => ({
      name: trip.companyName,
      stars: sent.driverscore,
      time: sent.startusetime,
    })),
  // The insurer's name is looked up only for a rated application. Without a rating the name stays
  // undefined and the entry is dropped later, so a missing `insurerId` does no harm there.
  1: (platform, user) =>
    insurances(platform)
      .rows.filter(({ orgId }) => maySeeOrg(platform, user)(orgId))
      .map((application) => withCurrentStatus(platform, application))
      .map(({ insurerId = '', rating, policy }) => ({
        name: rating && organisation(platform, insurerId).orgName,
        stars: rating?.stars,
        time: policy?.enteredTime,
      })),
  2: (platform, user) =>
    maintenances(platform)
      .rows.filter(({ orgId }) => maySeeOrg(platform, user)(orgId))
      .map(({ repaircompanyname: name, scorer: stars, repairend: time }) => ({ name, stars, time })),
  // Reads all outings up to the present; the requested period is applied afterwards in
  // `countRatings`.
  3: (platform, user) =>
    outingsOf(platform, user, { from: '', to: platform.time() }).map(({ sent }) => ({
      name: sent.driverName,
      stars: sent.driverscore,
      time: sent.startusetime,
    })),
})

/** Pages of the older interface, each with its `analysisType`. */
const scoreReports = {
  GetLeaseScoreStatics: '0',
  GetInsuranceScoreStatics: '1',
  GetRepairScoreStatics: '2',
}

export function serveRatings(platform: Platform) {
  platform.post<Query>('/api/serviceQuality/query', withPermission('监督检查信息管理'), ({ body, user }) => {
    const rows = countRatings(platform, user, body)
    return { data: page(rows, body.pageNum, body.pageSize, 1), totalSize: rows.length }
  })

  for (const [report, analysisType] of Object.entries(scoreReports)) {
    platform.post<Query>(`/Report/${report}.aspx`, withPermission('监督检查信息管理'), ({ body, user }) => {
      // Both dates are padded because an unpadded one sorts wrongly as text: "2026-3-4" comes
      // after "2026-03-10".
      const { groupName: companyName, startTime, endTime } = body
      const asked = { analysisType, companyName, startTime: padded(startTime), endTime: padded(endTime) }
      return formPage(countRatings(platform, user, asked).map(asScores), body)
    })
  }
}

/** Pads a date: "2026-3-4" becomes "2026-03-04". */
const padded = (day = '') => day.replace(/\b\d\b/g, '0$&')

const asScores = ({ companyName, veryBad, bad, general, good, veryGood }: Ratings): Scores => ({
  groupName: companyName,
  one: veryBad,
  two: bad,
  three: general,
  four: good,
  five: veryGood,
})

function countRatings(platform: Platform, user: User, query: Query) {
  // An unknown or missing `analysisType` finds no reader and is refused.
  const readRatings = ratingsOf[query.analysisType]
  if (!readRatings) throw new Refusal('统计类型不正确')
  // Entries without a name or stars must go before counting, because `counted` uses the stars as
  // an index and the name as a key.
  const found = filter(
    readRatings(platform, user).filter(({ name, stars }) => name && stars),
    query,
    {
      companyName: ({ name }, text) => includes(name, text),
      startTime: ({ time }, bound) => notBefore(time, bound),
      endTime: ({ time }, bound) => notAfter(time, bound),
    },
  )
  return counted(found)
}

/**
 * The order matters: the position is the number of stars minus 1.
 */
const levels = ['veryBad', 'bad', 'general', 'good', 'veryGood'] as const

/** Counts the ratings of each company or driver by stars. The one with the most ratings comes first. */
function counted(ratings: Rating[]) {
  const rows = new Map<string, Ratings>()
  for (const { name = '', stars } of ratings) {
    const row = rows.get(name) ?? { companyName: name, veryBad: 0, bad: 0, general: 0, good: 0, veryGood: 0 }
    // Four stars raise `levels[3]`, which is `good`. This relies on whole numbers from 1 to 5.
    row[levels[stars! - 1]]++
    rows.set(name, row)
  }
  const total = (row: Ratings) => levels.reduce((sum, level) => sum + row[level], 0)
  // Rows with equal totals stay in the order in which their names first occurred.
  return [...rows.values()].sort((one, other) => total(other) - total(one))
}
