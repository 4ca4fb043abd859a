import type { Fault } from '@/kit/asking/faults'
import { publicFun } from '@/kit/publicFun'
import type { Paging } from '@/kit/reading/pagedList'
import type { Texts } from '@/kit/showing/failureText'
import { dayOf, type Lines } from '@/kit/showing/lines'
import type { Reply } from '@/outside/backend'
import type { RouteName } from '@/shell/navigation'
import type { VehicleCard } from '../organisation/vehicleCard'
import type { Search } from './search'

export type PickedVehicle = Record<'carId' | 'carNo' | 'unitId' | 'unitName', string>

export type Driver = Record<'driverName' | 'driverPhone', string>

/**
 * Cards and details highlight the first two lines: the plate and the amount. Violations have no amount and show
 * their type.
 */
type LinesOf<Row> = (row: Row) => Lines

/** Describes the list, detail and form of one kind of cost. The screens only define its input fields. */
export interface CostKind<Row extends object, Filter extends object, Form extends object> {
  title: string

  list: Paging<Row, NoInfer<Filter>> & { search: () => Search<Filter>; lines: LinesOf<Row> }

  detail: { screen: RouteName; title: string; lines: LinesOf<Row> }

  form: Texts & {
    screen: RouteName
    /** Initial values of the form's fields. `send` adds the vehicle's data from its card. */
    blank: Form
    /** Replaces `fetchVehicleCard`, for costs of the older interface. */
    vehicleOf?: (picked: PickedVehicle) => Promise<VehicleCard | undefined>
    /** Returns the fields whose values come from the vehicle's card. */
    fill?: (card: Partial<VehicleCard>) => Partial<NoInfer<Form>>
    /** The vehicle's own driver. The form uses name and number unless the user has typed another driver. */
    driverOf?: (card: Partial<VehicleCard>) => Partial<Driver>
    /** Checks the form when all required fields are filled. Only the first error is shown. */
    checks: (form: NoInfer<Form>, card: VehicleCard) => (Fault | false)[]
    send: (form: NoInfer<Form>, card: VehicleCard) => Promise<Reply<unknown>>
  }

  deletion: Texts & {
    keyOf: (row: Row) => string
    isOffered?: (row: Row) => boolean
    send: (row: Row) => Promise<Reply<unknown>>
  }
}

/** Infers the types of filter and form from the description: `costKind<Row>()({ … })`. */
export const costKind =
  <Row extends object>() =>
  <Filter extends object, Form extends object>(kind: CostKind<Row, Filter, Form>) =>
    kind

/** The part of a new cost's request that the local platform reads. */
export type Entered<Kind extends { form: { blank: object } }> = Kind['form']['blank'] & { carId: string }

/** Formats the start or end of a validity. Midnight is left out, because most validities are whole days. */
export const termDay = (time?: string) => dayOf(publicFun.formatTimeShort(time))
