import type { Fault } from '@/kit/asking/faults'
import { publicFun } from '@/kit/publicFun'
import type { Paging } from '@/kit/reading/pagedList'
import type { Texts } from '@/kit/sending/failureText'
import { dayOf, type Lines } from '@/kit/showing/lines'
import type { Reply } from '@/outside/backend'
import type { RouteName } from '@/shell/navigation'
import type { VehicleCard } from '../organisation/vehicleCard'
import type { Search } from './search'

export type PickedVehicle = Record<'carId' | 'carNo' | 'unitId' | 'unitName', string>

export type Driver = Record<'driverName' | 'driverPhone', string>

/** The first two lead: the plate and the amount. */
type LinesOf<Row> = (row: Row) => Lines

/** All that is special about one kind of cost, but for the fields of its filter and its form. */
export interface CostKind<Row extends object, Filter extends object, Form extends object> {
  title: string

  list: Paging<Row, NoInfer<Filter>> & { search: () => Search<Filter>; lines: LinesOf<Row> }

  detail: { screen: RouteName; title: string; lines: LinesOf<Row> }

  form: Texts & {
    screen: RouteName
    /** What is typed and chosen; everything else is taken from the vehicle's card when it is sent. */
    blank: Form
    /** Where the newer card isn't asked for: the vehicle by what its picker has told. */
    vehicleOf?: (picked: PickedVehicle) => Promise<VehicleCard | undefined>
    /** The fields that a vehicle fills in. */
    fill?: (card: Partial<VehicleCard>) => Partial<NoInfer<Form>>
    /** Its own driver, who is taken over whole, and only where nobody else was typed. */
    driverOf?: (card: Partial<VehicleCard>) => Partial<Driver>
    /** Run after the required fields are filled; the first fault is said. */
    checks: (form: NoInfer<Form>, card: VehicleCard) => (Fault | false)[]
    send: (form: NoInfer<Form>, card: VehicleCard) => Promise<Reply<unknown>>
  }

  deletion: Texts & {
    keyOf: (row: Row) => string
    isOffered?: (row: Row) => boolean
    send: (row: Row) => Promise<Reply<unknown>>
  }
}

/** Describes a kind: `costKind<ItsRow>()({ … })`. Its filter and its form are what the description makes them. */
export const costKind =
  <Row extends object>() =>
  <Filter extends object, Form extends object>(kind: CostKind<Row, Filter, Form>) =>
    kind

/** What the server reads of a form's body. */
export type Entered<Kind extends { form: { blank: object } }> = Kind['form']['blank'] & { carId: string }

/** A cover or a validity, which mostly begins and ends with a day. */
export const termDay = (time?: string) => dayOf(publicFun.formatTimeShort(time))
