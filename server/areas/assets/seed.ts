/*
 * Fills the platform with sample applications by running the same functions that serve real
 * requests, so the samples obey the same checks. Each plan names a kind, an applicant and the
 * steps taken so far. For each plan the clock is set back, a vehicle is found or created, the
 * application is filed, and its steps are replayed a day apart. The order matters, because every
 * step relies on the state left by the one before, and the clock is put back at the end.
 */
import dayjs from 'dayjs'
import type { SentAssetLine } from '../../../src/features/assets/lines/records.ts'
import { decide } from '../../core/approvals.ts'
import { samplePaper } from '../../core/files.ts'
import type { Clock, Platform } from '../../core/platform.ts'
import { Chance } from '../../core/samples/chance.ts'
import { dayBefore } from '../../core/samples/days.ts'
import { hasRole, type User, users } from '../../core/users.ts'
import { currentTask } from '../../core/workflow.ts'
import { vehicles } from '../fleet/vehicles.ts'
import { type Item, withdraw } from './applications.ts'
import { fromWhere, orderStatus, progress } from './codes.ts'
import { deliver, isBooked, type Wanted } from './outcomes.ts'
import { confirmPass, filePasses } from './passes.ts'
import { attachLetter, filePlates } from './plates.ts'
import { fileLines, patch } from './purchases.ts'

type Kind = 'replacement' | 'addition' | 'disposal' | 'plate' | 'pass'
/**
 * The first three are decisions of approvers, and 撤回 is the applicant's withdrawal. 确认 is the
 * handler's confirmation, and the last three are the follow-ups after approval.
 */
type Step = '通过' | '退回' | '不通过' | '撤回' | '确认' | '方案' | '方案确认' | '提货'

/**
 * Three approvals and the handler's confirmation; longer courses build on it.
 */
const approved: Step[] = ['通过', '通过', '通过', '确认']
/** The steps taken so far, for one vehicle at each stage of the approval. */
const inApproval: Step[][] = [
  [],
  [],
  ['通过'],
  ['通过', '通过'],
  ['通过', '通过', '通过'],
  ['通过', '退回'],
  approved,
]
const failed: Step[][] = [['通过', '通过', '不通过'], ['撤回']]
/**
 * Courses in which the old vehicle is given up, so they suit only replacements and disposals.
 */
const givenUp: Step[][] = [
  [...approved, '方案'],
  [...approved, '方案', '方案确认'],
]

/** Sample applications of fleet managers who have no account: the steps taken so far, by kind. */
const courses: Record<Kind, Step[][]> = {
  replacement: [...inApproval, ...failed, ...givenUp, [...approved, '方案', '方案确认', '提货']],
  addition: [[], ['通过'], approved],
  disposal: [...inApproval, ...failed, ...givenUp],
  plate: [...inApproval, ...failed],
  pass: inApproval,
}

/** Sample applications of the fleet manager who can log in. Each business has some. */
const ownCourses: [Kind, Step[]][] = [
  ['addition', [...approved, '提货']],
  ['replacement', approved],
  ['replacement', ['退回']],
  ['addition', []],
  ['disposal', ['通过', '退回']],
  ['disposal', ['通过']],
  ['plate', ['退回']],
  ['pass', approved],
  ['pass', ['退回']],
]

/**
 * Serves both as the vehicles that applicants ask for and as the models of vehicles created for
 * the samples.
 */
const wanted: Wanted[] = [
  { brand: '比亚迪秦PLUS', power: '3', type: '轿车' },
  { brand: '红旗H5', power: '1', type: '轿车' },
  { brand: '哈弗H9', power: '1', type: '越野车' },
  { brand: '别克GL8', power: '1', type: '商务车' },
]
/**
 * Needed only for the three decisions; the other steps don't draw a comment from here.
 */
const comments: Partial<Record<Step, string[]>> = {
  通过: ['材料齐全，同意', '符合配备标准，同意', '同意'],
  退回: ['申请函未加盖单位公章，请重新上传', '请补充车辆使用情况说明'],
  不通过: ['不符合公务用车管理规定'],
}

/** Creates the sample applications of the last six weeks and their steps, one step per day. */
export function seedApplications(platform: Platform, clock: Clock) {
  const chance = new Chance(14)
  const now = clock.time
  const managers = users(platform).rows.filter((user) => hasRole(user, '车队管理员'))
  // Managers without a password can't log in. They share the general courses, and the one found
  // below gets `ownCourses`.
  const others = managers.filter(({ password }) => !password)
  const own = managers.find(({ password }) => password)!
  // The general plans go round the managers in turn: with five of them, plans 0 and 5 would have
  // the same applicant.
  const plans = [
    ...Object.entries(courses)
      .flatMap(([kind, all]) => all.map((steps) => ({ kind: kind as Kind, steps })))
      .map((plan, index) => ({ ...plan, applicant: others[index % others.length] })),
    ...ownCourses.map(([kind, steps]) => ({ kind, steps, applicant: own })),
  ]
  // Vehicles used by earlier plans, shared across the loop so that no two samples pick the same
  // one.
  const named = new Set<string>()
  for (const { kind, steps, applicant } of plans) {
    // Leaves more days than there are steps, so no step falls in the future. Four steps put the
    // filing 21 to 26 days back, and the last step then happens on day 4.
    const filed = dayjs(now)
      .subtract(steps.length * 5 + chance.between(1, 6), 'day')
      .startOf('day')
    // Sets a time between 9:00 and 17:00 on the given day after filing.
    const setClock = (day: number) => {
      clock.time = filed
        .add(day, 'day')
        .add(chance.between(9 * 60, 17 * 60), 'minute')
        .toDate()
    }
    setClock(0)
    // The vehicle is passed as a function, since an addition needs none and shouldn't use one up
    // or create one.
    const item = file(platform, chance, kind, applicant, () =>
      vehicleFor(platform, applicant, kind, steps, named),
    )
    steps.forEach((step, index) => {
      setClock(index + 1)
      take(platform, chance, kind, applicant, item, step)
    })
  }
  // Without this, the platform would go on with the date of the last sample.
  clock.time = now
}

/** Picks a free vehicle of the fleet for a sample application. Creates one if none is free or suitable. */
function vehicleFor(platform: Platform, { orgId }: User, kind: Kind, steps: Step[], named: Set<string>) {
  // The number of vehicles picks the model, so new ones go through the list in turn: with 10
  // vehicles, 10 % 4 = 2 gives the third model.
  const another = () => deliver(platform, orgId, wanted[vehicles(platform).size % wanted.length]).carId
  // A plate application gets a newly delivered vehicle, not one already in use.
  if (kind === 'plate') return another()
  const free = vehicles(platform)
    .by('orgId', orgId)
    .filter(
      ({ carId, driverMiles, loadnumber }) =>
        driverMiles && loadnumber < 10 && !named.has(carId) && !isBooked(platform, carId),
    )
    .sort((one, other) => one.initalldate.localeCompare(other.initalldate))
  // The list runs from oldest to newest. A pass takes the newest vehicle, the other kinds the
  // oldest. A course that confirms the plan retires its vehicle, so it gets one made for the
  // purpose and the existing fleet stays whole. An empty list gives undefined and leads to a new
  // vehicle too.
  const held = steps.includes('方案确认') ? undefined : free.at(kind === 'pass' ? -1 : 0)
  const carId = held?.carId ?? wornOut(platform, another())
  named.add(carId)
  return carId
}

/**
 * Makes a newly delivered vehicle look old enough to give up, with a first date 4300 days back,
 * nearly twelve years.
 */
function wornOut(platform: Platform, carId: string) {
  const worn = {
    initalldate: dayBefore(platform.now(), 4300),
    driverMiles: 186_400,
    comsolidversion: '大众桑塔纳',
  }
  // Keeps the first two characters of the plate and adds the id: 京A12345 with id 57 becomes 京A57.
  const carNo = vehicles(platform).get(carId).carNo.slice(0, 2) + carId
  return vehicles(platform).change(carId, { ...worn, carNo, tCarModelId: '1', powertype: '1' }).carId
}

/**
 * Files an application with a single vehicle, so the first item returned is the only one.
 */
function file(platform: Platform, chance: Chance, kind: Kind, applicant: User, vehicle: () => string): Item {
  const { name, mobile, unitId } = applicant
  const multifiles = [{ annexurl: samplePaper, annexname: '申请函.png' }]
  if (kind === 'plate') {
    const orviCarnoApplydetailList = [{ oldcarid: vehicle(), ...pictures }]
    return filePlates(platform, applicant, {
      contactname: name,
      contacttel: mobile,
      multifiles,
      orviCarnoApplydetailList,
    })[0]
  }
  if (kind === 'pass') {
    const carlist = [{ carid: vehicle(), caruser: `${name} ${chance.pick(['车队队长', '办公室副主任'])}` }]
    return filePasses(platform, applicant, { liaisonman: name, liaisonphone: mobile, multifiles, carlist })[0]
  }
  // A disposal gets these details as well, but `fileLines` ignores them.
  const { brand, power, type } = chance.pick(wanted)
  const line: SentAssetLine = {
    fromWhere: kind === 'disposal' ? fromWhere.disposal : fromWhere.purchase,
    orderstatus: kind === 'addition' ? orderStatus.addition : orderStatus.replacement,
    carId: kind === 'addition' ? undefined : vehicle(),
    isKeepLicense: chance.pick(['是', '否']),
    carBrand: brand,
    powerType: power,
    buyCarType: type,
  }
  const baseInfo = { orgId: unitId, linkman: name, linkmantel: mobile, applyremark: '', firstlvlcomments: '' }
  return fileLines(platform, applicant, { baseInfo, attachment: [], multifiles, purchaseInfo: [line] })[0]
}

const pictures = {
  oriInvoiceUrl: samplePaper,
  oriInvoiceUrlName: '购置发票.png',
  copy0fInvoiceUrl: samplePaper,
  copy0fInvoiceUrlName: '购置发票复印件.png',
  dlicensePicUrl: samplePaper,
  dlicensePicUrlName: '行驶证.png',
}

/**
 * Carries out one step as the user entitled to it: the applicant withdraws and sends the plan, the
 * handler confirms and hands over, and the task's own handler decides.
 */
function take(platform: Platform, chance: Chance, kind: Kind, applicant: User, item: Item, step: Step) {
  const did = item.id
  const handler = users(platform).rows.find((user) => hasRole(user, '业务处理人员'))!
  const complete = (lineKey: string, comment: string) => {
    // Looks up the task anew each time, because every decision moves the application to another
    // task.
    const { taskId, handlers } = currentTask(platform, item.processInstanceId)!
    decide(platform, users(platform).get(handlers[0]), item, { taskId, lineKey, comment })
  }
  switch (step) {
    case '撤回':
      return withdraw(platform, applicant, item)
    case '确认':
      // A pass is finished by this call alone. The other kinds get their reply letter first, and
      // then the task is completed below.
      if (kind === 'pass') return confirmPass(platform, handler, did, `省直${chance.between(1000, 9999)}`)
      if (kind === 'plate')
        attachLetter(platform, handler, {
          applyDetailId: did,
          replyUrl: samplePaper,
          replyName: '批复函.png',
        })
      else patch(platform, handler, { did, replyLetter: samplePaper, replayLetterName: '批复函.png' })
      return complete('通过', step)
    case '方案':
      // Sent as the applicant, since `patch` refuses the plan from anyone else.
      return patch(platform, applicant, {
        did,
        disposalPlan: samplePaper,
        disposalPlanName: '处置方案.png',
        endsttaus: progress.planSent,
      })
    case '方案确认':
      return patch(platform, handler, { did, endsttaus: progress.planConfirmed })
    case '提货':
      return patch(platform, handler, {
        did,
        ladBill: samplePaper,
        ladBillName: '提货单.png',
        endsttaus: progress.pickedUp,
      })
    default:
      return complete(step, chance.pick(comments[step]!))
  }
}
