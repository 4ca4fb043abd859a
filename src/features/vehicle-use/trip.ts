import dayjs from 'dayjs'
import { isSame } from '@/outside/backend'
import { persistent } from '@/outside/storage'

/** A trip, from the request to the rating. Endpoints call it "CarApply", screens call it an order (订单). */
export interface Trip {
  bizid: string
  processInstanceId?: string
  taskId?: string
  isapproval: string
  isapprovalName?: string
  checkActive?: boolean
  approvalTime?: string
  carUseModel: string | number
  orgId?: string
  orgName: string
  parentOrgName?: string
  /** The applicant. */
  userid?: string
  /** The passenger. */
  username: string
  /** Empty for a guest. If the server doesn't send it, `isPassenger` compares names instead. */
  passengerId?: string
  usermobile?: string
  contactsname: string
  contactsmobile: string
  usernum?: string | number
  preusetime: string
  prereturntime: string
  startplace: string
  toplace: string
  usereason: string
  useReasonRemark?: string
  useTime?: string | number
  applymark?: string
  annexUrl?: string | null
  annexName?: string | null
  carmodel?: string | null
  fleetid?: string
  fleetname?: string
  /** The id of the leasing company, for a lease. */
  assignTeam?: string
  companyName?: string
  carNo?: string
  driverId?: string
  driverName?: string
  driverPhone?: string
  useConfirmTime?: string | null
  endUseConfirmTime?: string | null
  isscore?: string
  /** When cars were last assigned. The server compares it to refuse an assignment based on outdated data. */
  assignCarDate?: string
  /** "1" for a trip that was entered after it took place, without an approval. */
  ispatchorder?: string
  /** The id of the GPS terminal in the first car. */
  keyId?: string
  createdon?: string
  /** The plates of the cars sent. */
  carNoList?: string[]
}

/** Values of `carUseModel`: who serves a trip. `provider` and `ownCar` are the guarantees (保障). */
export const tripKind = { normal: 1, lease: 3, provider: 6, ownCar: 7 } as const
export type Guarantee = (typeof tripKind)['provider' | 'ownCar']

/** Options for a trip that is not served by a fleet. */
export const guarantees = [
  { text: '澄泓保障', carUseModel: tripKind.provider },
  { text: '自备车保障', carUseModel: tripKind.ownCar },
] as const

export const guaranteeOf = ({ carUseModel }: Partial<Trip>) =>
  guarantees.find((guarantee) => guarantee.carUseModel === Number(carUseModel))?.text

export const isOfKind = (trip: Partial<Trip> | undefined, kind: keyof typeof tripKind) =>
  Number(trip?.carUseModel) === tripKind[kind]

/** Values of `isapproval`, the status of a trip. */
export const tripStatus = {
  filed: '0',
  approved: '1',
  returned: '2',
  inFleetStep: '3',
  awaitsCars: '4',
  dispatched: '5',
  back: '6',
  cancelled: '7',
  rated: '9',
} as const
export type TripStatus = keyof typeof tripStatus

/** Joins the codes of statuses for a query: "6,9". */
export const statusCodes = (...statuses: TripStatus[]) => statuses.map((name) => tripStatus[name]).join()

export const hasStatus = (trip: Partial<Trip> | undefined, ...statuses: TripStatus[]) =>
  statuses.some((name) => tripStatus[name] === String(trip?.isapproval))

/** Adds the name of the unit, because many units have departments with the same name. */
export const withUnit = (department?: string | null, unit?: string | null) =>
  unit && unit !== department ? `${unit} ${department ?? ''}`.trim() : (department ?? '')

/** The query of screens that process a trip. `id` is its `bizid`. */
export interface TripKeys {
  id: string
  taskId?: string
  processInstanceId?: string
}

/** A car with its driver, sent for a trip ("CarSend" in endpoints). Both are empty until assigned. */
export interface SentCar {
  carSendId: string
  bizid: string
  carid?: string
  carno?: string
  carModel?: string
  driverId?: string
  driverName?: string
  startusetime?: string
  endusetime?: string
  returndate?: string
  totalmileage?: number
  etccharge?: number
  parkingcharge?: number
  oilcharge?: number
  othercharge?: number
  hotelcharge?: number
  mealcharge?: number
  /** 1 to 5 stars. */
  driverscore?: number | null
}

/** Checks the plate. The start time is no proof: it may be only planned, or be entered after the return. */
export const isSent = ({ carno }: Partial<SentCar>) => Boolean(carno)

/** True for a requested car that still has to be sent. */
export const isMissing = (car: Partial<SentCar>, trip?: Partial<Trip>) =>
  !isSent(car) && hasStatus(trip, 'awaitsCars', 'dispatched')

/** Returns the stars of a rated car, and `undefined` for an unrated one. */
export const givenStars = ({ driverscore }: SentCar) => Number(driverscore) || undefined

/** Steps that the passenger confirms. Their time is sent as `sent` and stored in the trip's field `held`. */
export const confirmations = [
  { text: '确认上车', status: 'dispatched', sent: 'startTime', held: 'useConfirmTime' },
  { text: '行程结束', status: 'back', sent: 'endTime', held: 'endUseConfirmTime' },
] as const

/** Compares names if `passengerId` is missing. `username` may be the login name or the real name. */
export const isPassenger = ({ passengerId, username }: Trip) =>
  passengerId == null
    ? [persistent.read('username'), persistent.read('name')].includes(username)
    : isSame(passengerId, persistent.read('userId'))

/** The passenger and the applicant may rate a trip. Without `passengerId`, all users may. */
export const mayRate = (trip: Trip) =>
  trip.passengerId == null || isPassenger(trip) || isSame(trip.userid, persistent.read('userId'))

/** True for users who request vehicles by type and number. */
export const requestsByType = () => persistent.read('menuType') === '1'

/** Copies the record's values into the form, as strings. */
export function fill<Form extends Record<string, string>>(
  form: Form,
  record: Partial<Record<keyof Form, unknown>>,
) {
  for (const name in form) form[name] = String(record[name] ?? '') as Form[typeof name]
}

/** Returns only changed fields, so that the others keep the record's types, such as numbers and `null`. */
export const changesIn = <Form extends Record<string, string>>(
  form: Form,
  record: Partial<Record<keyof Form, unknown>>,
) =>
  Object.fromEntries(
    Object.entries(form).filter(([name, text]) => text !== String(record[name] ?? '')),
  ) as Partial<Form>

/** The planned duration in hours with one decimal. `whole` rounds it down to full hours. */
export function tripHours({ preusetime, prereturntime }: Partial<Trip>, whole = false) {
  if (!preusetime || !prereturntime) return ''
  return dayjs(prereturntime).diff(preusetime, 'hour', !whole).toFixed(1)
}

/** Parses the requested vehicle types. "1,2;3,1" means two vehicles of type 1 and one of type 3. */
export const typesOf = (carmodel: string | null | undefined) =>
  (carmodel ?? '')
    .split(';')
    .filter(Boolean)
    .map((item) => {
      const [code = '', count = '', plate] = item.split(',')
      // A lease can list each car instead: type, id, plate, driver.
      return { code, count: plate ? '1' : count }
    })

/** Returns a text such as "轿车,2辆;商务车,1辆;". */
export const requestedTypes = (carmodel: string | null | undefined, typeName: (code: string) => string) =>
  typesOf(carmodel)
    .map(({ code, count }) => `${typeName(code)},${count}辆;`)
    .join('')
