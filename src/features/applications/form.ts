import type { Ref } from 'vue'
import type { Fault } from '@/kit/asking/faults'
import type { AttachmentReference } from '@/kit/asking/uploads'
import { membersOf } from '@/kit/screen/handover'
import type { Code } from '@/outside/backend'
import { persistent } from '@/outside/storage'
import type { Success } from '@/outside/success'

export interface Form<Vehicle> {
  orgId: Code
  orgName: string
  contact: string
  phone: string
  /** Code of the application type, if the business has two types. */
  kind: string
  vehicles: Vehicle[]
  letters: AttachmentReference[]
}

/** Fields for `useHandover`, which restores them if the app is reloaded while a picker is open. */
export const draftOf = <Vehicle>(form: Ref<Form<Vehicle>>) =>
  membersOf(() => form.value, {
    'info-selectedCarList': 'vehicles',
    'info-letters': 'letters',
    'info-kind': 'kind',
    'info-contact': 'contact',
    'info-phone': 'phone',
  })

/** Creates a form for the user's own unit, with one vehicle. */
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

/** Returns the first error, with the index of its row. */
export function rowFault<Vehicle>(
  { vehicles }: Form<Vehicle>,
  check: (vehicle: Vehicle, row: number) => Fault | undefined,
): Fault | undefined {
  for (const [row, vehicle] of vehicles.entries()) {
    const [text, label] = check(vehicle, row) ?? []
    if (text) return [text, label, row]
  }
}

/** Success test for sending purchases, disposals and plates. The code has to be the string "200". */
export const text200: Success = (body) => (body as { code?: unknown } | null)?.code === '200'
