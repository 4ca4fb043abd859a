import type { RowTask } from '@/features/applications/records'
import type { AttachmentReference } from '@/kit/asking/uploads'
import type { Code } from '@/outside/backend'

/** A change of passes names no vehicle. */
export const applyType = { new: '0', change: '1' } as const

export interface PassVehicle {
  carid?: Code
  carno: string
  unitName: string
  /** Who uses it, and their post. */
  caruser: string
  cartype?: string
  brand: string
  /** Engine displacement. */
  discharge: string
}

export interface PassApplication {
  /** Only when it is sent again. */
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

/** One vehicle of an application, with the head of it. */
export interface PassRow extends Partial<PassVehicle> {
  id: Code
  groupname: string
  liaisonman: string
  liaisonphone: string
  applytype: Code
  applytypename: string
  applydate: string
  /** The texts of its stage and of its progress. */
  state: string
  lcstate: string
  /** The number of the pass, once it was issued. */
  txcard?: string
  applyuserid?: Code
  multifiles?: AttachmentReference[]
  taskDTO?: RowTask
}
