import type { RowTask } from '@/features/applications/records'
import type { AttachmentReference } from '@/kit/asking/uploads'
import type { Code } from '@/outside/backend'

/** An application of the type `change` names no vehicles. */
export const applyType = { new: '0', change: '1' } as const

export interface PassVehicle {
  carid?: Code
  carno: string
  unitName: string
  /** Name and position of the person who uses the vehicle. */
  caruser: string
  cartype?: string
  brand: string
  /** Engine displacement. */
  discharge: string
}

export interface PassApplication {
  /** Only in a resubmission. */
  id?: Code
  applytype: string
  applyuser: string
  applyuserid: Code
  userid: Code
  groupid: Code
  groupname: string
  liaisonman: string
  liaisonphone: string
  carlist: PassVehicle[]
  multifiles: AttachmentReference[]
}

/** One vehicle, together with the head of its application. */
export interface PassRow extends Partial<PassVehicle> {
  id: Code
  groupname: string
  liaisonman: string
  liaisonphone: string
  applytype: Code
  applytypename: string
  applydate: string
  /** Labels of the stage (`state`) and of the progress (`lcstate`). */
  state: string
  lcstate: string
  /** Number of the pass, after it was issued. */
  txcard?: string
  applyuserid?: Code
  multifiles?: AttachmentReference[]
  taskDTO?: RowTask
}
