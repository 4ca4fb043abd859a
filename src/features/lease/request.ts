import dayjs from 'dayjs'
import { type AssignmentRow, encode } from '@/features/dispatch/assignment'
import {
  type CarTypeRow,
  carTypesFault,
  type TimeRules,
  type TripTimes,
} from '@/features/vehicle-use/formChecks'
import type { Trip } from '@/features/vehicle-use/trip'
import type { Fault } from '@/kit/asking/faults'

/** The cars of a lease request. One of its two forms fills `types`, the other `cars`. */
export interface Wanted {
  types: CarTypeRow[]
  cars: AssignmentRow[]
}

/** The differences between the two forms of a lease request. */
interface Form {
  /** The parameter `flag` of `normalToLease`. */
  flag: string
  /** Checks the entries that the user has to make before choosing a company. */
  lack: (wanted: Wanted) => Fault | undefined
  fault: (wanted: Wanted) => Fault | undefined
  carmodel: (wanted: Wanted) => string
}

/** Returns an error for the first incomplete row. `parts` maps labels to the required values. */
function unfinished<Row>(rows: Row[], parts: Record<string, (row: Row) => unknown>): Fault | undefined {
  for (const [index, row] of rows.entries()) {
    const label = Object.keys(parts).find((part) => !parts[part](row))
    if (label) return [`第${index + 1}行请先选择${label}`, label, index]
  }
}

/** Requests vehicles by type and number. The leasing company chooses the cars. */
export const socialborrowApplyOne: Form = {
  flag: '2',
  lack: ({ types }) =>
    types.length
      ? unfinished(types, { 车辆类型: (row) => row.carmodel, 车辆台数: (row) => Number(row.carNumber) })
      : ['请先选择车型', '车型选择'],
  fault: ({ types }) => carTypesFault(types),
  carmodel: ({ types }) => types.map(({ carmodel, carNumber }) => `${carmodel},${carNumber}`).join(';'),
}

/** Requests particular cars and drivers. */
export const socialborrowApplyTwo: Form = {
  flag: '1',
  lack: () => undefined,
  fault: ({ cars }) =>
    cars.length
      ? unfinished(cars, { 车辆: (row) => row.carmodelname, 司机: (row) => row.driverName })
      : ['请先选择车辆', '车型选择'],
  carmodel: ({ cars }) => `${encode(cars, 'carModel')};`,
}

export const timeRules: TimeRules = { backWord: '回场时间', isEarly: (back, departure) => back < departure }

/** The duration in hours, rounded down. */
export const fullHours = ({ preusetime, prereturntime }: TripTimes) =>
  preusetime && prereturntime ? String(dayjs(prereturntime).diff(preusetime, 'hour')) : ''

const converted = [
  'orgName',
  'contactsname',
  'contactsmobile',
  'username',
  'usermobile',
  'usernum',
  'preusetime',
  'prereturntime',
  'useTime',
  'startplace',
  'toplace',
  'applymark',
  'annexUrl',
  'annexName',
] as const
export type Given = Partial<Record<(typeof converted)[number], string>>

/** Returns the values that a lease takes over from a trip. The user enters those that are empty. */
export function givenBy(trip: Trip): Given {
  const texts = converted.map((field) => [field, String(trip[field] ?? '')])
  return { useTime: fullHours(trip), ...Object.fromEntries(texts.filter(([, text]) => text)) }
}
