import type { Ref } from 'vue'
import type { Fault } from '@/kit/asking/faults'
import type { AttachmentReference } from '@/kit/asking/uploads'
import { membersOf } from '@/kit/screen/handover'
import type { Code } from '@/outside/backend'
import { persistent } from '@/outside/storage'
import type { Success } from '@/outside/success'

/** An application while it is written. */
export interface Form<Vehicle> {
  orgId: Code
  orgName: string
  contact: string
  phone: string
  /** The type of application, where a business has two. */
  kind: string
  vehicles: Vehicle[]
  letters: AttachmentReference[]
}

/** Fields for `useHandover`: what the user enters, which comes back when the app is loaded anew in a picker. */
export const draftOf = <Vehicle>(form: Ref<Form<Vehicle>>) =>
  membersOf(() => form.value, {
    'info-selectedCarList': 'vehicles',
    'info-letters': 'letters',
    'info-kind': 'kind',
    'info-contact': 'contact',
    'info-phone': 'phone',
  })

/** A form of the user's own unit, with one row to fill. */
export const newForm = <Vehicle>(vehicle: Vehicle): Form<Vehicle> => ({
  orgId: persistent.read('unitId'),
  orgName: persistent.read('unitName'),
  contact: persistent.read('name'),
  phone: persistent.read('mobile'),
  kind: '0',
  vehicles: [vehicle],
  letters: [],
})

export const letterFault = ({ letters }: Form<unknown>): Fault | undefined =>
  letters.length ? undefined : ['请至少上传一个申请函！', '申请函']

/** The first fault of the first row that has one. */
export function rowFault<Vehicle>(
  { vehicles }: Form<Vehicle>,
  check: (vehicle: Vehicle, row: number) => Fault | undefined,
): Fault | undefined {
  for (const [row, vehicle] of vehicles.entries()) {
    const [text, label] = check(vehicle, row) ?? []
    if (text) return [text, label, row]
  }
}

/** Purchases, disposals and plates are filed only when the code is this text. */
export const text200: Success = (body) => (body as { code?: unknown } | null)?.code === '200'
