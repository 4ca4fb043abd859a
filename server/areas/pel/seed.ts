/*
 * Fills the platform with sample pass applications in different stages, from just filed to
 * confirmed or rejected. Each plan pairs an applicant with a list of steps, which are played
 * through the same functions that serve real requests, so the samples obey the same checks. The
 * shared clock is set back for each step and restored at the end.
 */
import { samplePaper } from '../../core/files.ts'
import type { Clock, Platform } from '../../core/platform.ts'
import { hasRole, type User, users } from '../../core/users.ts'
import { currentTask } from '../../core/workflow.ts'
import { passes } from '../assets/passes.ts'
import { card } from '../fleet/index.ts'
import { type Vehicle, vehicles } from '../fleet/vehicles.ts'
import { pelApplyType } from './codes.ts'
import { confirmPelPass, decidePelPass, filePelPasses, pelPasses } from './passes.ts'

type Step = '通过' | '驳回' | '确认'
const approved: Step[] = ['通过', '通过', '通过']

/** Approval steps of the sample passes: `ownCourses` for the unit of the accounts, `courses` for other units. */
const ownCourses: Step[][] = [[...approved, '确认'], [...approved, '确认'], ['驳回'], ['通过']]
/**
 * Each entry goes to another fleet manager by position, so at least as many managers without a
 * password are needed.
 */
const courses: Step[][] = [[], [], ['通过'], ['通过', '通过'], approved]

const opinions = { 通过: '材料齐全，同意', 驳回: '请补充车辆进出机关大院的事由' }

/** Creates the sample passes of the last weeks and their steps, one step per day. */
export function seedPasses(platform: Platform, clock: Clock) {
  const now = clock.time
  const managers = users(platform).rows.filter((user) => hasRole(user, '车队管理员'))
  // The manager with a password stands for the unit of the accounts; those without one represent
  // the other units.
  const own = managers.find(({ password }) => password)!
  const others = managers.filter(({ password }) => !password)
  const plans = [
    ...ownCourses.map((steps) => ({ steps, applicant: own })),
    ...courses.map((steps, index) => ({ steps, applicant: others[index] })),
  ]
  plans.forEach(({ steps, applicant }, index) => {
    // Days count back from now, and each plan starts two days after the one before. With nine
    // plans, the first is filed 22 days ago and the last 6 days ago; its three approvals end 3
    // days ago, so no step lies in the future.
    const day = (step: number) =>
      (clock.time = new Date(now.getTime() - (2 * (plans.length - index) + 4 - step) * 86_400_000))
    day(0)
    // Takes a vehicle that `filePelPasses` will accept, and skips those already used by an earlier
    // plan or by the other kind of pass.
    const vehicle = vehicles(platform)
      .by('orgId', applicant.orgId)
      .find(
        ({ carId, passNo }) =>
          !passNo &&
          !pelPasses(platform).by('carId', carId).length &&
          passes(platform).rows.every(({ vehicle }) => vehicle?.carid !== carId),
      )!
    // The application names one vehicle, so exactly one record comes back.
    const [{ ID, processInstanceId }] = filePelPasses(
      platform,
      applicant,
      application(platform, applicant, vehicle),
    )
    steps.forEach((step, done) => {
      day(done + 1)
      // The handler is read anew for each step, since every stage has its own and `taskOf` refuses
      // anybody else.
      const user = users(platform).get(currentTask(platform, processInstanceId)!.handlers[0])
      // The plan's index keeps the numbers distinct: the first two plans get 省直0128 and 省直0228.
      if (step === '确认') confirmPelPass(platform, user, ID, `省直0${index + 1}28`)
      else
        decidePelPass(platform, user, ID, {
          RESULT: step === '通过' ? '0' : '1',
          OPINION: opinions[step],
        })
    })
  })
  // Later users of the clock must not start from a day in the past.
  clock.time = now
}

function application(platform: Platform, { userId, name, mobile }: User, vehicle: Vehicle) {
  const { carNo, unitName, tcarModelIdStr, comsolidversion } = card(platform, vehicle)
  const [leader, office] = ['陈国平', '周建华']
  return {
    APPLYTYPE: pelApplyType.new,
    CHARGELEADER: leader,
    LIAISONMAN: name,
    LIAISONPHONE: mobile,
    ADMINISTRAYTOR: office,
    ADMINISTRAYTORDUTY: '办公室主任',
    ADMINISTRAYTORPHONE: '13807910021',
    POSTCODE: '330006',
    CARMANAGE: name,
    CARMANAGEDUTY: '车队队长',
    CARMANAGEPHONE: mobile,
    FAX: '86200021',
    APPLYREASON: '因公务需要进出省行政中心',
    FILE: encodeURIComponent(samplePaper),
    FILETABLE: encodeURIComponent(samplePaper),
    GROUPNAME: unitName,
    USERID: userId,
    areaCode: '',
    LIST: [
      {
        CARNO: carNo,
        CAROWNER: unitName,
        CARUSER: `${name} 车队队长`,
        BRAND: comsolidversion,
        CARTYPE: tcarModelIdStr,
        DISCHARGE: '2',
      },
    ],
  }
}
