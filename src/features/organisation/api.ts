import { bodyIfOk } from '@/kit/reading/timeouts'
import { type Code, get, mapBody, post, postForm } from '@/outside/backend'
import { dataOrCode, dataWithAnyCode, recordPresent } from '@/outside/success'
import type { AreaNode } from './areas'
import type { Driver, Organisation, Unit } from './organisation'

/** Reads the top-level organisations of a tree. The server returns one object or an array. */
export const readTree = (path: string, filter: object) =>
  mapBody(
    post<{ data?: Organisation | Organisation[] }>(path, filter, { success: dataOrCode }),
    ({ data }) => data && [data].flat(),
  )

async function fetchTree(path: string, filter: object) {
  const reply = await readTree(path, filter)
  return reply.ok ? reply.body : undefined
}

/** `type` is what the user may choose: 1 a department, 2 a fleet, 5 any organisation. */
export const fetchKindTree = (type: string | number) => fetchTree('/api/getKindTree', { orgName: '', type })

/** Reads the organisations with their vehicles. */
export const fetchVehicleTree = (filter: { carNo?: string } = {}) =>
  fetchTree('/api/getOrgByCondition', filter)

/** An organisation or a vehicle, as the older interface returns it. */
export interface TreeRow {
  id: Code
  pId: Code
  name: string
  /** Only set for a vehicle. */
  carid?: Code
  Vin?: string
  groupid?: Code
  groupname?: string
  root?: boolean
  open?: boolean
}

/** `model` filters by part of a fleet's name, or by a terminal state as in `carStatus`. */
export const listTreeRows = (model = '') =>
  mapBody(
    postForm<{ dataList?: TreeRow[] }>(
      'CarTraceReport/GetOrgListWithCarNumOnSql.aspx',
      model ? { model } : {},
    ),
    ({ dataList = [] }) => dataList,
  )

export const fetchAreaTree = () =>
  get<AreaNode[]>('/api/getAreaTree', { query: { parentId: 0 }, success: Array.isArray })

/** Returns the leasing companies with their vehicles, followed by the tree of `fetchVehicleTree`. */
export async function fetchVehicleTreeWithLeased() {
  const [own, leased = []] = await Promise.all([
    fetchVehicleTree(),
    bodyIfOk(readTree('/api/getOrgByCondition4lease', {})),
  ])
  const companies = leased
    .flatMap(({ childOrgList }) => childOrgList ?? [])
    .filter(({ orgType }) => Number(orgType) === 5)
  return own && [...companies, ...own]
}

/** Reads a tree of units, vehicles or drivers, with their number for each organisation. */
export const fetchBaseTree = (subject: 'Unit' | 'Car' | 'Driver', filter: object) =>
  fetchTree(`/api/getAppOrg${subject}Tree`, filter)

/** Finds a vehicle by its complete plate. Returns the organisations above it. */
export const findVehicle = (carNo: string) => bodyIfOk(readTree('/api/getAppOrgCarTree', { carNo }))

/** Reads all organisations. If there are several at the top, a new root contains them. */
export async function fetchWholeTree(): Promise<Organisation[] | undefined> {
  const reply = await get<Organisation[]>('/api/system/vornOrgs/synAll', { success: Array.isArray })
  if (!reply.ok) return undefined
  const tops = reply.body
  return tops.length > 1 ? [{ id: 0, orgName: '机构', orgType: 0, childOrgList: tops }] : tops
}

export const readUnit = (orgId: string) =>
  get<Unit>(`/api/system/vornOrgs/${encodeURIComponent(orgId)}`, { success: recordPresent })

export const readDriver = (driverId: string) =>
  get<{ data: Driver }>(`/api/talDrivers/${encodeURIComponent(driverId)}`, { success: dataWithAnyCode })

export const readPlateOfCar = (CarID: string | number) =>
  postForm<{ CarId: string; CarNo: string; platecolor: string; platecolorName: string; GROUPID: string }>(
    'CarManage/QueryCarByCarID.aspx',
    { CarID },
  )
