/*
 * Fills the vehicle and driver tables with sample data, first for the fleets and leasing
 * companies, then for the fleet of the sample accounts. Organisations and users are read here, so
 * they have to exist beforehand. One `Chance` instance is handed to the helpers, and ids and
 * plates derive from the present size of a table, so a record must be stored before the next one
 * is built. Licences and quotas are set last because they depend on the finished tables.
 */
import dayjs from 'dayjs'
import { sampleCar, samplePaper } from '../../core/files.ts'
import { type Organisation, organisations, orgTypes } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { Chance } from '../../core/samples/chance.ts'
import { dayBefore } from '../../core/samples/days.ts'
import { people } from '../../core/samples/people.ts'
import { hasRole, users } from '../../core/users.ts'
import { olderTerminal } from '../monitoring/movement.ts'
import { type Driver, drivers, type Vehicle, vehicles } from './vehicles.ts'

/** Sample models by vehicle type. Prices are in units of 10,000 yuan. */
const models: [type: string, brand: string, displacement: string, seats: number, price: number][] = [
  ['1', '红旗H5', '1.8T', 5, 17.98],
  ['1', '大众帕萨特', '1.4T', 5, 18.69],
  ['1', '比亚迪秦PLUS', '0', 5, 12.98],
  ['2', '哈弗H9', '2.0T', 7, 20.98],
  ['3', '别克GL8', '2.0T', 7, 24.99],
  ['4', '丰田考斯特', '2.7L', 19, 41.3],
  ['5', '宇通客车', '6.5L', 45, 62.5],
  ['6', '江铃宝典', '2.0T', 5, 11.3],
]
/** How many of twenty vehicles are of each model. */
const mix = [4, 4, 2, 3, 4, 1, 1, 1].flatMap((count, index) =>
  Array.from({ length: count }, () => models[index]),
)
/** Suitable codes of the dictionary `useNatures`, by vehicle type. */
const uses: Record<string, number[]> = {
  1: [1, 1, 1, 2, 2, 3, 5, 9],
  2: [2, 2, 3, 7],
  3: [2, 7, 8],
  4: [7, 8, 12],
  5: [8, 12],
  6: [2, 3, 4, 6],
}
/**
 * Repeated entries act as weights: of the 16 places, 12 hold the first model, 3 the older one and
 * 1 the last entry.
 */
const terminals = [...Array<string>(12).fill('北斗双模终端'), ...Array<string>(3).fill(olderTerminal), '']
/** In years. Few vehicles are new: new ones lack last year's trips, which the analysis compares. */
const ages = [0, 1, ...[2, 3, 4, 5, 6, 7, 8].flatMap((age) => [age, age, age]), 9]
/**
 * Keyed by the holder's `areaCode`. `newVehicle` uses "A" for an area that isn't listed here.
 */
const plateLetters: Record<string, string> = { 360400: 'G', 360700: 'B', 360800: 'D', 361100: 'E' }

/** Adds vehicles and drivers to every fleet and leasing company. Some vehicles have no driver. */
export function seedVehicles(platform: Platform) {
  const chance = new Chance(2)
  const person = people(chance, 2)
  const holders = organisations(platform).rows.filter(
    ({ orgType }) => orgType === orgTypes.fleet || orgType === orgTypes.leasing,
  )
  for (const holder of holders) {
    const count = holder.orgType === orgTypes.leasing ? chance.between(8, 12) : chance.between(3, 5)
    for (let number = 0; number < count; number++) {
      // The first three vehicles get a driver without a draw, because `||` stops early. With a
      // count of 5, numbers 0 to 2 have a driver, while 3 and 4 each depend on the 0.6 draw.
      const driver =
        number < 3 || chance.happens(0.6) ? newDriver(platform, chance, holder, person()) : undefined
      // `newVehicle` only builds the record. Storing it at once raises the table size, from which
      // the next vehicle takes its number.
      vehicles(platform).add(newVehicle(platform, chance, holder, driver))
    }
    // This driver stays without a vehicle. It ensures that `licenseForBuses` finds somebody in the
    // fleet when a bus has no driver of its own.
    drivers(platform).add(newDriver(platform, chance, holder, person()))
  }
  // Adds cars to the fleet of the sample accounts, so that users who try the app always find free ones.
  const { orgId } = users(platform).rows.find((user) => user.password && hasRole(user, '车队管理员'))!
  const fleet = organisations(platform).get(orgId)
  // These vehicles come on top of any that the loop above gave this organisation, and each has its
  // own driver.
  for (let number = 0; number < 18; number++) {
    vehicles(platform).add(newVehicle(platform, chance, fleet, newDriver(platform, chance, fleet, person())))
  }
  // Has to wait until the last vehicle is stored: a driver whose vehicle were still to come would
  // pass for one without a vehicle.
  licenseForBuses(platform)
  // The quotas are shares of the vehicle counts, so they too need the complete table. The
  // recursion starts at the first organisation and reaches the others through `parentId`.
  setQuotas(platform, organisations(platform).rows[0])
}

/** Gives the licence A1 to each bus's own driver, or to the fleet's drivers without a vehicle. */
function licenseForBuses(platform: Platform) {
  // Of the sample models, only those with 19 and 45 seats pass this limit; the seven-seaters
  // don't.
  for (const bus of vehicles(platform).rows.filter(({ loadnumber }) => loadnumber > 9)) {
    const isItsDriver = ({ driverId }: Driver) =>
      bus.driverId ? driverId === bus.driverId : !vehicles(platform).by('driverId', driverId).length
    for (const { driverId } of drivers(platform).by('orgId', bus.orgId).filter(isItsDriver))
      drivers(platform).change(driverId, { drivingtypeStr: 'A1' })
  }
}

/** Sets the quotas (`unitcarnum`) of an organisation and all below it. Every third fleet exceeds its quota. */
function setQuotas(platform: Platform, { orgId, orgType }: Organisation): number {
  // The remainder of the id decides which fleets get too small a quota. A fleet of 20 vehicles
  // gets 17 with 0.85 and 23 with 1.15.
  const share = Number(orgId) % 3 === 1 ? 0.85 : 1.15
  const own =
    orgType === orgTypes.fleet ? Math.round(vehicles(platform).by('orgId', orgId).length * share) : 0
  // The sum starts with the organisation's own quota and adds those of its children, which are
  // computed and stored first. A parent above two fleets with quotas of 5 and 3 gets 8, as only
  // fleets have a quota of their own.
  const unitcarnum = organisations(platform)
    .by('parentId', orgId)
    .reduce((all, child) => all + setQuotas(platform, child), own)
  return organisations(platform).change(orgId, { unitcarnum }).unitcarnum
}

/**
 * Stores the driver and returns the record, so that the caller can pass it to `newVehicle`, which
 * copies its `driverId`. The id comes from the table size: an empty table gives 5001, the next
 * driver gets 5002.
 */
function newDriver(
  platform: Platform,
  chance: Chance,
  { orgId }: Organisation,
  { name, mobile }: { name: string; mobile: string },
): Driver {
  const age = chance.between(28, 57)
  const born = platform.now().getFullYear() - age
  // The birth year is derived from `age` so that the two agree. In 2026, an age of 40 and month 3
  // give 360102, 1986, 03, 15 and four drawn digits, 18 in all.
  const idCard = `360102${born}${String(chance.between(1, 12)).padStart(2, '0')}15${chance.between(1000, 9999)}`
  return drivers(platform).add({
    driverId: String(5001 + drivers(platform).size),
    name,
    phonNum: mobile,
    orgId,
    employmentnatureStr: chance.pick(['在编', '聘用', '劳务派遣']),
    type: chance.happens(0.85) ? '1' : '0',
    idCard,
    sex: chance.happens(0.9) ? '0' : '1',
    age,
    allocateFlag: chance.happens(0.2) ? '1' : '0',
    driverLicenseNo: idCard,
    drivingtypeStr: chance.pick(['A1', 'A2', 'B1', 'B2', 'C1']),
    fristissueDate: dayBefore(platform.now(), chance.between(2000, 9000)),
    certificationChangeDate: dayBefore(platform.now(), chance.between(30, 1900)),
    driverLicensePic: samplePaper,
  })
}

/**
 * Builds a vehicle without storing it; the caller must add it before building another, or both
 * would share the same ids. The random age determines the registration date, book value, mileage
 * and expiry dates, which keeps them consistent with each other.
 */
function newVehicle(platform: Platform, chance: Chance, holder: Organisation, driver?: Driver): Vehicle {
  const number = vehicles(platform).size
  const [type, brand, displacement, seats, price] = chance.pick(mix)
  const isElectric = displacement === '0'
  const letter = plateLetters[holder.areaCode] ?? 'A'
  // 7919 and 90000 have no common factor, so the first 90,000 numbers give different plates, each
  // with five digits. Number 0 gives 10357, and number 12 gives 15385 (95,385 less 90,000, plus
  // 10,000).
  const plate = String(10000 + ((number * 7919 + 357) % 90000))
  const years = chance.pick(ages)
  const registered = dayBefore(platform.now(), years * 365 + chance.between(20, 360))
  // Age of the vehicle at the start of last year, when the first sample trips take place.
  const yearsBefore = dayjs(platform.now()).subtract(1, 'year').startOf('year').diff(registered, 'year', true)
  const equipmentType = chance.pick(terminals)
  const hasTerminal = Boolean(equipmentType)
  const firstYearEnds = dayjs(registered).add(1, 'year').format('YYYY-MM-DD')
  // `dayBefore` counts backwards, so the negated value lies ahead, and -5 means expired five days
  // ago. A vehicle with 0 `years` was registered at most 360 days ago, so its first anniversary is
  // still to come.
  const runsOut = (days: number) => (years ? dayBefore(platform.now(), -days) : firstYearEnds)
  // The book value falls by an eighth of the price per year, but not below 5%: a price of 20.98
  // gives 10.49 after 4 years and 1.05 after 8. A vehicle registered after the start of last year
  // has negative `yearsBefore`, which counts as 0 and leaves only the 20 to 90 km.
  return {
    carId: String(3001 + number),
    carNo: `赣${letter}${isElectric ? 'D' : ''}${plate}`,
    carOpatype: ['黑色', '银色', '蓝色', '白色'][number % 4],
    orgId: holder.orgId,
    areaCode: holder.areaCode,
    platecolor: isElectric ? '5' : Number(type) > 3 && Number(type) < 6 ? '2' : '1',
    tCarModelId: type,
    carUseid: String(chance.pick(uses[type])),
    powertype: isElectric ? '3' : displacement === '6.5L' ? '2' : '1',
    tireTlimitStr: chance.happens(0.9) ? '已喷涂' : '未喷涂',
    gaintypeStr: chance.pick(['购置', '购置', '购置', '调拨', '接受捐赠']),
    isexceed: price > 18 && type === '1' ? '1' : '0',
    overOrgApproval: chance.happens(0.6) ? '1' : '0',
    carHardwareid: `LSV${String(800000000 + number * 10007)}${plate}`,
    vin: `LSV${String(800000000 + number * 10007)}${plate}`,
    engineid: `E${chance.between(100000, 999999)}`,
    comsolidversion: brand,
    carowner: displacement,
    loadnumber: seats,
    initalldate: registered,
    flowerlimit: price,
    bookprice: Math.round(price * Math.max(0.05, 1 - years / 8) * 100) / 100,
    driverMiles: Math.round(Math.max(0, yearsBefore) * chance.between(7000, 11_000)) + chance.between(20, 90),
    depretype: chance.pick(['0', '0', '0', '1', '2', '3', '4']),
    deprelimit: 8,
    keyId: hasTerminal ? String(14600000000 + number) : '',
    termid: hasTerminal ? `BD${200000 + number}` : '',
    equipmentType,
    etcNumber: `3601${String(number).padStart(12, '0')}`,
    oilcardno: isElectric ? '' : `9030${String(number).padStart(12, '0')}`,
    insnumberEdate: runsOut(chance.between(-5, 360)),
    buyDate: runsOut(chance.between(-5, 360)),
    driverId: driver?.driverId ?? '',
    carPic: sampleCar(number),
    dlicensePic: samplePaper,
    carownerAdr: '',
  }
}
