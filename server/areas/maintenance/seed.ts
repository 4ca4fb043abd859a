/*
 * Creates sample repair applications by replaying their steps with the functions that also serve
 * real requests. For each target status and chosen manager, an application is filed, decided,
 * given a budget, settled and rated, and the replay stops once the target is reached. The steps
 * must keep this order, because the settlement functions refuse an application whose status
 * doesn't fit. The shared clock is moved before the steps so that they happen in the past, and is
 * set back at the end.
 */
import dayjs from 'dayjs'
import type { BudgetLines } from '../../../src/features/maintenance/records.ts'
import { product, sum } from '../../../src/kit/money.ts'
import { samplePaper } from '../../core/files.ts'
import { organisations, orgTypes } from '../../core/organisation.ts'
import type { Clock, Platform } from '../../core/platform.ts'
import { Chance } from '../../core/samples/chance.ts'
import { formatTime } from '../../core/time.ts'
import { hasRole, type User, users } from '../../core/users.ts'
import { complete, currentTask } from '../../core/workflow.ts'
import { card } from '../fleet/index.ts'
import { drivers, vehicles } from '../fleet/vehicles.ts'
import { type FiledMaintenance, fileMaintenance, writeOutcome } from './applications.ts'
import { costNames, maintenanceStatus } from './codes.ts'
import { rateRepair, settle, storeLines } from './settlement.ts'

/**
 * One kind of repair, from which both the application and its budget are built, so that the fault
 * and the bill match.
 */
interface Job {
  ordertype: string
  fault: string
  /**
   * `price` is for one unit; bill() multiplies it by `amount`.
   */
  parts: [name: string, kind: string, unit: string, amount: number, price: number][]
  work: [name: string, hours: number]
}

const jobs: Job[] = [
  {
    ordertype: '2',
    fault: '已到保养里程，更换机油和滤芯',
    parts: [
      ['全合成机油', '5W-30', '升', 5, 78.5],
      ['机油滤清器', '原厂', '个', 1, 46],
    ],
    work: ['常规保养', 1.5],
  },
  {
    ordertype: '1',
    fault: '制动时前轮异响，刹车距离变长',
    parts: [
      ['前刹车片', '陶瓷', '副', 1, 428],
      ['制动液', 'DOT4', '瓶', 2, 62.8],
    ],
    work: ['更换前刹车片', 2],
  },
  {
    ordertype: '1',
    fault: '冷车启动困难，蓄电池亏电',
    parts: [['蓄电池', '12V 70Ah', '只', 1, 685]],
    work: ['更换蓄电池', 0.5],
  },
  {
    ordertype: '1',
    fault: '空调不制冷，出风有异味',
    parts: [
      ['制冷剂', 'R134a', '罐', 3, 45.6],
      ['空调滤芯', '活性炭', '个', 1, 88],
    ],
    work: ['空调检漏加注', 2.5],
  },
  {
    ordertype: '1',
    fault: '两条前轮磨损到极限，高速行驶抖动',
    parts: [['轮胎', '225/55 R17', '条', 2, 736]],
    work: ['换胎及四轮定位', 2],
  },
]

/**
 * Scores must be whole numbers from 1 to 5, or rateRepair() refuses them.
 */
const ratings: [scorer: number, scorecontent: string][] = [
  [5, ''],
  [4, ''],
  [5, ''],
  [3, '比约定时间晚了一天交车'],
]

/** Status and age in days of the sample applications, the oldest first. */
const reached: [status: number, age: number][] = [
  [maintenanceStatus.closed, 58],
  [maintenanceStatus.closed, 37],
  [maintenanceStatus.awaitsRating, 21],
  [maintenanceStatus.awaitsSheet, 12],
  [maintenanceStatus.awaitsBudget, 7],
  [maintenanceStatus.returned, 3],
  [maintenanceStatus.filed, 2],
  [maintenanceStatus.filed, 1],
]

/** The fleet with a manager who can log in gets an application at every status, other fleets get a few. */
export function seedMaintenance(platform: Platform, clock: Clock) {
  const chance = new Chance(15)
  // Kept because after() overwrites the time of the shared clock.
  const now = clock.time
  const managers = users(platform).rows.filter((user) => hasRole(user, '车队管理员'))
  reached.forEach(([goal, age], index) => {
    // A manager with a password is taken for every entry of `reached`. For the others chance
    // decides anew at each entry, so with 8 entries at 0.25 they get two applications on average.
    for (const manager of managers.filter(({ password }) => password || chance.happens(0.25))) {
      // The minutes count from midnight: 540 is 9:00 and 900 is 15:00, so filing falls into
      // working hours.
      const filed = dayjs(now)
        .startOf('day')
        .subtract(age, 'day')
        .add(chance.between(9 * 60, 15 * 60), 'minute')
      // The hours count from the filing, not from the previous step, so after(96) means four days
      // after filing. An entry that gets a budget must therefore be older than four days, or its
      // steps would lie in the future.
      const after = (hours: number) => (clock.time = filed.add(hours, 'hour').toDate())
      const job = chance.pick(jobs)
      // The clock must stand at the filing time before apply() runs, because that derives the
      // repair dates from the current time.
      after(0)
      const record = apply(platform, chance, manager, job, index)
      const { bizid } = record
      // From here on, each `continue` leaves the application at its target status.
      if (goal === maintenanceStatus.filed) continue
      after(2)
      decide(platform, record, goal === maintenanceStatus.returned)
      if (goal === maintenanceStatus.returned || goal === maintenanceStatus.awaitsBudget) continue
      after(96)
      // This also moves the status to `awaitsSheet`, which settle() requires.
      storeLines(platform, bizid, bill(bizid, job))
      if (goal === maintenanceStatus.awaitsSheet) continue
      settle(platform, manager, { bizid, filername: '维修结算单.png', filerpath: samplePaper })
      // Drawn even if the application stays unrated, so both cases take the same number of draws.
      const [scorer, scorecontent] = chance.pick(ratings)
      if (goal === maintenanceStatus.closed) rateRepair(platform, { bizid, scorer, scorecontent })
    }
  })
  // Without this, whatever runs next would see the time of the last sample step.
  clock.time = now
}

/**
 * Files an application for a vehicle of the manager's fleet. The fleet needs at least one vehicle
 * with a driver and a mileage, since `index % 0` is NaN and selects nothing.
 */
function apply(platform: Platform, chance: Chance, manager: User, job: Job, index: number) {
  const driven = vehicles(platform)
    .by('orgId', manager.orgId)
    .filter(({ driverId, driverMiles }) => driverId && driverMiles)
  // The remainder wraps around in small fleets: with 3 vehicles, index 4 selects the second one.
  const vehicle = card(platform, driven[index % driven.length])
  const driver = drivers(platform).get(vehicle.driverId)
  const shop = chance.pick(organisations(platform).by('orgType', orgTypes.repair))
  // The repair is planned for the third day after filing, from 9:00 to 17:00. Calling hour()
  // returns a new object, so `begin` keeps its 9:00.
  const begin = dayjs(platform.now()).startOf('day').add(3, 'day').hour(9)
  return fileMaintenance(platform, manager, {
    ordertype: job.ordertype,
    wrongdesc: job.fault,
    repairbegin: formatTime(begin.toDate()),
    repairend: formatTime(begin.hour(17).toDate()),
    carid: vehicle.carId,
    carmodel: vehicle.tcarModelIdStr,
    carbrand: vehicle.vin,
    curmileage: String(vehicle.driverMiles - chance.between(20, 400)),
    driverid: driver.driverId,
    drivername: driver.name,
    driverphone: driver.phonNum,
    repaircompanyid: shop.orgId,
    repaircompanyname: shop.orgName,
    repaircompanyphone: shop.chargetelforcar,
    repaircompanyaddress: shop.gadderess,
  })
}

/**
 * Completes the approval task in the name of its first handler, then writes the outcome to the
 * application. It must run while the task is still open, since currentTask() is expected to find
 * one.
 */
function decide(platform: Platform, record: FiledMaintenance, returns: boolean) {
  const { taskId, handlers } = currentTask(platform, record.processInstanceId)!
  const leader = users(platform).get(handlers[0])
  const comment = returns ? '请写明故障出现的时间和已做的检查' : '同意送修'
  complete(platform, leader, { taskId, lineKey: returns ? '驳回' : '同意', comment })
  // An approval leads straight to `awaitsBudget`, so no sample application stops at `awaitsShop`.
  const decided = returns ? maintenanceStatus.returned : maintenanceStatus.awaitsBudget
  writeOutcome(platform, leader, record, { ...record, status: decided, firstApprovalopinions: comment })
}

/**
 * Builds the complete budget of a job. For the battery job, the material is 685, the work 0.5 × 80
 * = 40 and the tax 685 × 0.03 = 20.55; with the diagnosis fee of 50 the total is 795.55.
 */
function bill(bizid: string, { parts, work: [fixpro, totalhour] }: Job): BudgetLines {
  const materialsData = parts.map(([materialname, materialspecifications, materialunit, amount, price]) => {
    const sumprice = Number(product(price, amount))
    return { bizid, materialname, materialspecifications, materialunit, amount, price, sumprice, remark: '' }
  })
  const work = { bizid, fixpro, totalhour, unitprice: 80, fixcharge: totalhour * 80, fixremark: '' }
  const material = Number(sum(materialsData.map(({ sumprice }) => sumprice)))
  // The order follows `costNames`. The third and fourth price repeat the totals of the material
  // and work lists, which charges() leaves out so that they aren't counted twice.
  const prices = [50, 0, material, work.fixcharge, 0, 0, Number(product(material, 0.03)), 0]
  const maintenanceCostTableData = costNames.map((costname, index) => ({
    bizid,
    costid: `${bizid}-${index + 1}`,
    costtype: index + 1,
    costname,
    price: prices[index],
    remark: index === 2 || index === 3 ? '详见下表' : '',
  }))
  return { maintenanceCostTableData, materialsData, manhourData: [work] }
}
