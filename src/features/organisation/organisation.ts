import type { NodeData } from '@/kit/reading/tree'
import type { Code } from '@/outside/backend'

/** An organisation in a tree, with its child organisations, vehicles or drivers. */
export interface Organisation {
  /** Missing in the tree of `fetchWholeTree`, which uses `id`. */
  orgId?: Code
  id?: Code
  orgName: string
  orgType?: Code
  /** The unit to which a department or fleet belongs. */
  topOrgId?: Code
  topOrgName?: string
  count?: Code
  childOrgList?: Organisation[] | null
  carInfoVOList?: VehicleLeaf[] | null
  driverList?: DriverLeaf[] | null
}

export interface VehicleLeaf {
  carId: Code
  carNo: string
  /** State of the vehicle's terminal: 1 moving, 2 parked, 3 offline, 4 not installed. */
  carStatus?: Code
  /** Degrees in WGS-84; empty or absent without a position. */
  longitude?: Code | null
  latitude?: Code | null
}

export interface DriverLeaf {
  id: Code
  name: string
}

export type OrgNode = Organisation | VehicleLeaf | DriverLeaf

export const isVehicle = (node: OrgNode): node is VehicleLeaf => 'carId' in node && Boolean(node.carId)
export const isDriver = (node: OrgNode): node is DriverLeaf => 'name' in node && Boolean(node.name)
export const isOrganisation = (node: OrgNode): node is Organisation => !isVehicle(node) && !isDriver(node)

const organisationId = ({ orgId, id }: Organisation) => orgId ?? id

/** Describes a node for `useTree`. Child organisations come before vehicles and drivers. */
export function toNode(node: OrgNode): NodeData<OrgNode> {
  if (isVehicle(node)) return { key: node.carId, name: node.carNo }
  if (isDriver(node)) return { key: node.id, name: node.name }
  const { childOrgList, carInfoVOList, driverList } = node
  const children = [...(childOrgList ?? []), ...(carInfoVOList ?? []), ...(driverList ?? [])]
  return { key: organisationId(node), name: node.orgName, children }
}

/** The record of one organisation. */
export interface Unit {
  orgName?: string
  parentName?: string
  institutionalnature?: Code
  institutionallevel?: Code
  /** Allowed and actual number of vehicles, then of staff. */
  unitcarnum?: Code
  realcarnum?: Code
  unitpersonnum?: Code
  unitrealpersonnum?: Code
  gadderess?: string
  chargepersonforcar?: string
  chargetelforcar?: string
  chargepersonfordispatch?: string
  chargetelfordispatch?: string
}

export interface Driver {
  name: string
  orgName?: string
  parentOrgName?: string
  employmentnatureStr?: string
  /** 1: drives full-time. */
  type?: Code
  idCard?: string
  /** 0: male. */
  sex?: Code
  age?: Code
  phonNum?: string
  /** 1: on law-enforcement duty. */
  allocateFlag?: Code
  driverLicenseNo?: string
  drivingtypeStr?: string
  fristissueDate?: string
  certificationChangeDate?: string
  driverLicensePic?: string
}

/** Label of a flag: 1 means yes. */
export const yesOrNo = (flag?: Code) => (Number(flag) === 1 ? '是' : '否')

/** The result of a vehicle picker, by key in temporary storage. */
export const vehicleKeys = ({ carId, carNo }: VehicleLeaf) => ({
  'info-carId': carId,
  'info-carNo': carNo,
  selectcarid: carId,
})

/** Keys for the id and name of a picked organisation. Pickers set all pairs; each caller reads one. */
export const answerPairs = [
  ['info-GroupId', 'info-GroupName'],
  ['info-groupId', 'info-groupName'],
  ['repair-useDepartmentId', 'repair-useDepartment'],
  ['overproSel-groupID', 'overproSel-groupName'],
  ['overproReport-groupID', 'overproReport-groupName'],
  ['useManagement-GROUPID', 'useManagement-GROUPName'],
] as const

export function answerKeys(org: Organisation) {
  const pairs = answerPairs.flatMap(([id, name]) => [
    [id, organisationId(org)],
    [name, org.orgName],
  ])
  return Object.fromEntries(pairs) as Record<string, Code>
}
