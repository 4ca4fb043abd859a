/*
 * Builds sample establishment adjustments and vehicle purchases by filing each application and
 * then taking its decisions in turn, rather than by writing finished records. Two tables list the
 * decisions per application, and the position of an entry also determines its dates. Both
 * functions move the shared `clock.time` into the past before each call and put it back at the
 * end. Users, organisations and vehicles must exist beforehand, because applicants, handlers and
 * cars are looked up among them.
 */
import { decide } from '../../core/approvals.ts'
import { labelOf } from '../../core/dictionaries.ts'
import { samplePaper } from '../../core/files.ts'
import { organisations } from '../../core/organisation.ts'
import type { Clock, Platform } from '../../core/platform.ts'
import { hasRole, users } from '../../core/users.ts'
import { currentTask } from '../../core/workflow.ts'
import { vehicles, vehiclesWithin } from '../fleet/vehicles.ts'
import { confirmAdjustment, fileAdjustment } from './adjustments.ts'
import { adjustType } from './codes.ts'
import { decidePurchase, filePurchase } from './purchases.ts'

type Step = '同意' | '驳回' | '确认'

/** The steps taken so far for each sample application. They cover every kind and every stage. */
const courses: [kind: string, steps: Step[]][] = [
  [adjustType.use, ['同意', '确认']],
  [adjustType.quota, ['驳回']],
  [adjustType.unit, ['同意']],
  [adjustType.use, []],
]

const toUseNature = '应急保障用车'
const comments = { 同意: '情况属实，同意', 驳回: '请补充近一年的车辆使用情况说明' }

/** Creates the sample applications of the last weeks and their steps, one step per day. */
export function seedAdjustments(platform: Platform, clock: Clock) {
  const now = clock.time
  const managers = users(platform).rows.filter((user) => hasRole(user, '车队管理员'))
  const own = managers.find(({ password }) => password)!
  const others = managers.filter(({ unitId }) => unitId !== own.unitId)
  // Needs two managers outside the unit of `own`: the first files applications, and the unit of
  // the second receives the cars.
  const target = organisations(platform).get(others[1].unitId)
  courses.forEach(([kind, steps], index) => {
    // The manager who can log in gets the applications on which an applicant can still act.
    const applicant = steps.includes('同意') ? others[0] : own
    // With four courses, the first is filed 12 days before `now` and its two steps fall 11 and 10
    // days before. The next is filed 9 days before, so courses do not overlap.
    const day = (step: number) =>
      (clock.time = new Date(now.getTime() - (3 * (courses.length - index) - step) * 86_400_000))
    day(0)
    // Taking the vehicle at `index` gives each application of the same applicant a different car.
    // `own` files courses 1 and 3, so that fleet needs at least four cars that do not have the
    // target use yet.
    const { carNo } = vehicles(platform)
      .by('orgId', applicant.orgId)
      .filter(({ carUseid }) => labelOf('useNatures', carUseid) !== toUseNature)[index]
    const record = fileAdjustment(platform, applicant, {
      contactPerson: applicant.name,
      contactPhone: applicant.mobile,
      adjustType: kind,
      establishmentCount: organisations(platform).get(applicant.unitId).unitcarnum + 2,
      carTable: [{ carNo, toUseNature, toOrgId: target.orgId, toOrgName: target.orgName }],
      multifiles: [{ annexurl: samplePaper, annexname: '编制调整申请函.png' }],
    })
    steps.forEach((step, done) => {
      day(done + 1)
      // Looked up again for every step, so that the task and its handler belong to the stage that
      // the application has reached.
      const { taskId, handlers } = currentTask(platform, record.processInstanceId)!
      const user = users(platform).get(handlers[0])
      const { establishCarId } = record
      const letter = { replyLetter: samplePaper, replayLetterName: '批复函.png' }
      if (step === '确认') confirmAdjustment(platform, user, { establishCarId, ...letter })
      else decide(platform, user, record, { taskId, lineKey: step, comment: comments[step] })
    })
  })
  // Without this, the clock would stay three days back, where the last course left it.
  clock.time = now
}

/** The decisions taken so far on each sample purchase; `false` returns it to the applicant. */
const purchaseCourses = [[true, true, true], [true, true], [true], [false], []]

/** Creates the sample purchases of the last weeks and their decisions, one decision per day. */
export function seedPurchases(platform: Platform, clock: Clock) {
  const now = clock.time
  const applicant = users(platform).by('username', '赵磊')[0]
  const { unitcarnum, unitpersonnum } = organisations(platform).get(applicant.unitId)
  purchaseCourses.forEach((decisions, index) => {
    // Five courses, four days apart: the first is filed 20 days before `now` and decided 19, 18
    // and 17 days before, ahead of the next filing on day 16.
    const day = (step: number) =>
      (clock.time = new Date(now.getTime() - (4 * (purchaseCourses.length - index) - step) * 86_400_000))
    day(0)
    const { id, processInstanceId } = filePurchase(platform, applicant, {
      contactPerson: applicant.name,
      contactPhone: applicant.mobile,
      carTotalCount: String(vehiclesWithin(platform, applicant.unitId).length),
      carEstablishmentCount: String(unitcarnum),
      personEstablishmentCount: String(unitpersonnum),
      detail: `购置${index + 1}辆越野车，排气量超出标准`,
      applyReason: '山区基层调研任务增多，现有车辆通过性不足',
      applicationLetterUrl: samplePaper,
      evidenceUrl: samplePaper,
    })
    decisions.forEach((isPassed, done) => {
      day(done + 1)
      // The first handler of the current task decides, so each decision is made by a user whose
      // turn it is.
      const user = users(platform).get(currentTask(platform, processInstanceId)!.handlers[0])
      decidePurchase(platform, user, id, isPassed, isPassed ? '情况属实，同意' : '请补充任务清单')
    })
  })
  clock.time = now
}
