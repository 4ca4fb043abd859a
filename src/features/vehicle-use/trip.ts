import dayjs from 'dayjs'
import { isSame } from '@/outside/backend'
import { persistent } from '@/outside/storage'

/** A trip, from its filing to its rating. The wire calls it "CarApply", the screens call it an order (订单). */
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
  /** Empty for a guest. Where the server does not tell it, the passenger is known by name. */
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
  /** The leasing company of a lease. */
  assignTeam?: string
  companyName?: string
  carNo?: string
  driverId?: string
  driverName?: string
  driverPhone?: string
  useConfirmTime?: string | null
  endUseConfirmTime?: string | null
  isscore?: string
  /** When cars were last sent: nobody exchanges one that a colleague has just exchanged. */
  assignCarDate?: string
  /** "1" for a trip that was entered after it took place, and so went through no approval. */
  ispatchorder?: string
  /** The terminal of its first car. */
  keyId?: string
  createdon?: string
  /** The plates of the cars sent. */
  carNoList?: string[]
}

/** How a trip is served (`carUseModel`); the last two are the guarantees. */
export const tripKind = { normal: 1, lease: 3, provider: 6, ownCar: 7 } as const
export type Guarantee = (typeof tripKind)['provider' | 'ownCar']

/** Who serves a trip in place of a fleet. */
export const guarantees = [
  { text: '澄泓保障', carUseModel: tripKind.provider },
  { text: '自备车保障', carUseModel: tripKind.ownCar },
] as const

export const guaranteeOf = ({ carUseModel }: Partial<Trip>) =>
  guarantees.find((guarantee) => guarantee.carUseModel === Number(carUseModel))?.text

export const isOfKind = (trip: Partial<Trip> | undefined, kind: keyof typeof tripKind) =>
  Number(trip?.carUseModel) === tripKind[kind]

/** Where a trip stands (`isapproval`); the words for it come from the server. */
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

/** Statuses as a query names them: "6,9". */
export const statusCodes = (...statuses: TripStatus[]) => statuses.map((name) => tripStatus[name]).join()

export const hasStatus = (trip: Partial<Trip> | undefined, ...statuses: TripStatus[]) =>
  statuses.some((name) => tripStatus[name] === String(trip?.isapproval))

/** Many units have a department of the same name. */
export const withUnit = (department?: string | null, unit?: string | null) =>
  unit && unit !== department ? `${unit} ${department ?? ''}`.trim() : (department ?? '')

/** What a screen that works on a trip is told; `id` is the trip's `bizid`. */
export interface TripKeys {
  id: string
  taskId?: string
  processInstanceId?: string
}

/** A car sent for a trip, with its driver ("CarSend" on the wire). A prepared one still waits for both. */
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

/** The plate comes with the car; the time at which it sets out may be planned before, or told at its return. */
export const isSent = ({ carno }: Partial<SentCar>) => Boolean(carno)

/** It was asked for, and nobody has sent it yet. */
export const isMissing = (car: Partial<SentCar>, trip?: Partial<Trip>) =>
  !isSent(car) && hasStatus(trip, 'awaitsCars', 'dispatched')

/** The stars that a car got; an unrated one shows none. */
export const givenStars = ({ driverscore }: SentCar) => Number(driverscore) || undefined

/** What the passenger confirms, each at its status and once. */
export const confirmations = [
  { text: '确认上车', status: 'dispatched', sent: 'startTime', held: 'useConfirmTime' },
  { text: '行程结束', status: 'back', sent: 'endTime', held: 'endUseConfirmTime' },
] as const

/** A request names its passenger as colleagues know them, which need not be the login name. */
export const isPassenger = ({ passengerId, username }: Trip) =>
  passengerId == null
    ? [persistent.read('username'), persistent.read('name')].includes(username)
    : isSame(passengerId, persistent.read('userId'))

/** Whoever else opens a trip reads its stars. Not every server tells whose it is. */
export const mayRate = (trip: Trip) =>
  trip.passengerId == null || isPassenger(trip) || isSame(trip.userid, persistent.read('userId'))

/** Units that ask by type and number of vehicles see what was requested. */
export const requestsByType = () => persistent.read('menuType') === '1'

/** Gives each field of a form what the record holds. */
export function fill<Form extends Record<string, string>>(
  form: Form,
  record: Partial<Record<keyof Form, unknown>>,
) {
  for (const name in form) form[name] = String(record[name] ?? '') as Form[typeof name]
}

/** What was changed since. All else goes back as it came: a number as a number, and nothing as nothing. */
export const changesIn = <Form extends Record<string, string>>(
  form: Form,
  record: Partial<Record<keyof Form, unknown>>,
) =>
  Object.fromEntries(
    Object.entries(form).filter(([name, text]) => text !== String(record[name] ?? '')),
  ) as Partial<Form>

/** The planned duration in hours with one decimal; some screens count whole hours only. */
export function tripHours({ preusetime, prereturntime }: Partial<Trip>, whole = false) {
  if (!preusetime || !prereturntime) return ''
  return dayjs(prereturntime).diff(preusetime, 'hour', !whole).toFixed(1)
}

/** The types that a trip asks for, and how many of each. */
export const typesOf = (carmodel: string | null | undefined) =>
  (carmodel ?? '')
    .split(';')
    .filter(Boolean)
    .map((item) => {
      const [code = '', count = '', plate] = item.split(',')
      // A lease may name its cars one by one.
      return { code, count: plate ? '1' : count }
    })

/** "轿车,2辆;商务车,1辆;" */
export const requestedTypes = (carmodel: string | null | undefined, typeName: (code: string) => string) =>
  typesOf(carmodel)
    .map(({ code, count }) => `${typeName(code)},${count}辆;`)
    .join('')
