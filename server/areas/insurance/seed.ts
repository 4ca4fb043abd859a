/*
 * Creates sample applications by running the real steps with the clock set to past days, so that
 * tasks, costs and vehicle dates arise as they would from requests. Each fleet manager gets a list
 * of courses, and `play` carries one application as far as its course says. Open applications use
 * the vehicles whose insurance ends soonest, finished ones those whose insurance ends last. The
 * clock is shared with the platform and must be reset at the end.
 */
import dayjs, { type Dayjs } from 'dayjs'
import type { SentPolicy } from '../../../src/features/insurance/records.ts'
import { yuan } from '../../../src/kit/money.ts'
import { decide } from '../../core/approvals.ts'
import { organisations, orgTypes } from '../../core/organisation.ts'
import type { Clock, Platform } from '../../core/platform.ts'
import { Chance } from '../../core/samples/chance.ts'
import { hasRole, type User, users } from '../../core/users.ts'
import { currentTask } from '../../core/workflow.ts'
import { enteredCosts, removeCost } from '../costs/costs.ts'
import { type Vehicle, vehicles } from '../fleet/vehicles.ts'
import { commercialItems, compulsoryItem } from './codes.ts'
import type { Application } from './insurances.ts'
import { applyForInsurance, enterPolicy, rateInsurer } from './steps.ts'

/** Progress of a sample application. A number is its rating in stars. */
type Course = 'filed' | 'rejected' | 'approved' | 'designated' | 'insured' | number

/**
 * The position matters for the open courses: they are filed 6, 5, 4, 3 and 2 days ago, which
 * leaves the first one the two days that it needs to be designated.
 */
const ownCourses: Course[] = ['designated', 'approved', 'rejected', 'filed', 'filed', 'insured', 5, 3, 4]
const otherCourses: Course[][] = [
  ['filed', 5],
  ['approved', 'insured'],
  ['designated', 4],
  ['rejected', 5],
  [2],
]

const remarks = ['保险即将到期，申请续保', '年度续保，险种与去年相同', '常跑长途，建议提高三责险保额', '']
/**
 * Five stars have no entry and get an empty comment.
 */
const comments: Record<number, string> = {
  2: '出单拖了一周，电话多次无人接听',
  3: '保单寄送较慢',
  4: '服务及时',
}

/** Adds open applications for insurances that expire soon, and finished ones for recent insurances. */
export function seedInsurances(platform: Platform, clock: Clock) {
  const chance = new Chance(15)
  // Taken before the steps move the clock, and used to restore it.
  const now = dayjs(clock.time)
  const insurers = organisations(platform).by('orgType', orgTypes.insurer)
  // Sets the clock to a random minute of that day between 9:00 and 17:00. A draw of 600 gives
  // 10:00.
  const at = (day: Dayjs) => {
    clock.time = day
      .startOf('day')
      .add(chance.between(9 * 60, 17 * 60), 'minute')
      .toDate()
  }

  // Completes the open task in the name of its first handler. It requires an open task that offers
  // the given line, so calls must follow the order of the approval's nodes.
  function complete(application: Application, lineKey: string, comment?: string) {
    const { taskId, handlers } = currentTask(platform, application.processInstanceId)!
    decide(platform, users(platform).get(handlers[0]), application, { taskId, lineKey, comment })
  }

  // Files one application and stops as soon as its course is reached. The days after filing are 1
  // for the decision, 2 for the designation, 4 for the policy and 5 for the rating.
  function play(applicant: User, vehicle: Vehicle, course: Course, filed: Dayjs) {
    at(filed)
    const application = applyForInsurance(platform, applicant, {
      carId: vehicle.carId,
      applicantPhone: applicant.mobile,
      applicantMemo: chance.pick(remarks),
      insuranceCompanyName: chance.pick(insurers).orgName,
    })
    if (course === 'filed') return
    at(filed.add(1, 'day'))
    if (course === 'rejected') return complete(application, '驳回', '请在备注中写明拟投保的险种')
    complete(application, '同意', chance.pick(['同意续保', '同意，按定点协议办理']))
    if (course === 'approved') return
    at(filed.add(2, 'day'))
    complete(application, '提交')
    if (course === 'designated') return
    // An unrated policy counts as rated after five days. Entered four days after a filing that may
    // be months old, it would never show as insured, so it is entered yesterday.
    at(course === 'insured' ? now.subtract(1, 'day') : filed.add(4, 'day'))
    enterPolicy(platform, applicant, renewal(platform, chance, application, vehicle))
    if (course === 'insured') return
    at(filed.add(5, 'day'))
    rateInsurer(platform, applicant, {
      carInsuranceId: application.id,
      applyScore: course,
      scoreContent: comments[course] ?? '',
    })
  }

  const managers = users(platform).rows.filter((user) => hasRole(user, '车队管理员'))
  for (const [index, manager] of managers.entries()) {
    // Vehicles without costs are left out. The filtered list is a new array, so taking vehicles
    // from it below doesn't touch the table.
    const fleet = vehicles(platform)
      .by('orgId', manager.orgId)
      .filter(({ carId }) => enteredCosts(platform).by('carId', carId).length)
      .sort((one, other) => one.insnumberEdate.localeCompare(other.insnumberEdate))
    const courses = manager.password ? ownCourses : otherCourses[index % otherCourses.length]
    for (const [place, course] of courses.entries()) {
      const isRenewed = course === 'insured' || typeof course === 'number'
      // Taking from opposite ends ensures that no vehicle gets two applications. A small fleet
      // runs out, and its remaining courses are skipped.
      const vehicle = isRenewed ? fleet.pop() : fleet.shift()
      if (!vehicle) continue
      // A finished application is dated ten days before the current term: if the insurance ends on
      // 2027-03-04, the term began on 2026-03-04 and the filing is on 2026-02-22.
      const filed = isRenewed
        ? dayjs(vehicle.insnumberEdate).subtract(1, 'year').subtract(10, 'day')
        : now.subtract(manager.password ? 6 - place : chance.between(3, 12), 'day')
      play(manager, vehicle, course, filed)
    }
  }
  // Areas that add their sample data later would otherwise start from the day of the last step.
  clock.time = now.toDate()
}

/** Returns the vehicle's current policy. Removes its sample costs, because `enterPolicy` books them again. */
function renewal(platform: Platform, chance: Chance, { id }: Application, vehicle: Vehicle): SentPolicy {
  const end = dayjs(vehicle.insnumberEdate).startOf('day')
  const [from, until] = [end.subtract(1, 'year'), end].map((day) => day.format('YYYY-MM-DD HH:mm:ss'))
  for (const cost of enteredCosts(platform).by('carId', vehicle.carId)) {
    // The times are compared as text, so `from` needs the same format as the stored cost. Costs of
    // other terms remain.
    if (cost.kind === 'insurance' && cost.time === from) removeCost(platform, cost.costId)
  }
  // Premiums in cents, matched by position with the first five commercial items. A `loadnumber` of
  // 5 gives 14,300 for the third. Items beyond the list cost 0.
  const paid = [
    Math.round(vehicle.flowerlimit * chance.between(7000, 9000)),
    chance.between(78_000, 125_000),
    vehicle.loadnumber * 2860,
    0,
    chance.pick([0, 18_650]),
  ]
  return {
    carInsuranceId: id,
    residualValue: Math.round(vehicle.bookprice * 10_000),
    insuranceStartTime: from,
    insuranceEndTime: until,
    insuranceMemo: '年度续保',
    insuranceJqNo: `P${from.slice(0, 4)}1${vehicle.carId}`,
    insuranceSyNo: `P${from.slice(0, 4)}2${vehicle.carId}`,
    insuranceCostItems: [
      ...commercialItems.map((costType, index) => ({
        costType,
        isDeductible: index < 2 ? '1' : '0',
        price: yuan(paid[index] ?? 0),
      })),
      { costType: compulsoryItem, isDeductible: 0, price: chance.pick([665, 760, 855, 950]) },
    ],
  }
}
