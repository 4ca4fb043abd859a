import { ifReadable } from '@/kit/reading/ifReadable'
import { type Code, get, partOf, post, postForm } from '@/outside/backend'
import { dataOrCode, dataPresent, recordPresent } from '@/outside/success'
import type { AreaNode } from './areas'
import type { Driver, Organisation, Unit } from './organisation'

/** The top organisations of a tree; some trees have one, others a list. */
export const readTree = (path: string, filter: object) =>
  partOf(
    post<{ data?: Organisation | Organisation[] }>(path, filter, { success: dataOrCode }),
    ({ data }) => data && [data].flat(),
  )

async function fetchTree(path: string, filter: object) {
  const reply = await readTree(path, filter)
  return reply.ok ? reply.body : undefined
}

/** The organisations for a kind of choice: 1 a department, 2 a fleet, 5 any. */
export const fetchKindTree = (type: string | number) => fetchTree('/api/getKindTree', { orgName: '', type })

/** The organisations with their vehicles. */
export const fetchVehicleTree = (filter: { carNo?: string } = {}) =>
  fetchTree('/api/getOrgByCondition', filter)

/** An organisation or a vehicle, as the older interface lists them. */
export interface TreeRow {
  id: Code
  pId: Code
  name: string
  /** Only a vehicle has one. */
  carid?: Code
  Vin?: string
  groupid?: Code
  groupname?: string
  root?: boolean
  open?: boolean
}

/** `model` is a part of a fleet's name, or the state of the terminals. */
export const listTreeRows = (model = '') =>
  partOf(
    postForm<{ dataList?: TreeRow[] }>(
      'CarTraceReport/GetOrgListWithCarNumOnSql.aspx',
      model ? { model } : {},
    ),
    ({ dataList = [] }) => dataList,
  )

export const fetchAreaTree = () =>
  get<AreaNode[]>('/api/getAreaTree', { query: { parentId: 0 }, success: Array.isArray })

/** The same behind the leasing companies with theirs, where the server tells these apart. */
export async function fetchVehicleTreeWithLeased() {
  const [own, leased = []] = await Promise.all([
    fetchVehicleTree(),
    ifReadable(readTree('/api/getOrgByCondition4lease', {})),
  ])
  const companies = leased
    .flatMap(({ childOrgList }) => childOrgList ?? [])
    .filter(({ orgType }) => Number(orgType) === 5)
  return own && [...companies, ...own]
}

/** Units, vehicles or drivers by organisation, with their numbers. */
export const fetchBaseTree = (subject: 'Unit' | 'Car' | 'Driver', filter: object) =>
  fetchTree(`/api/getAppOrg${subject}Tree`, filter)

/** The units under which the server finds a whole plate, if it tells. */
export const findVehicle = (carNo: string) => ifReadable(readTree('/api/getAppOrgCarTree', { carNo }))

/** Every organisation of the platform. Several top ones are put under one. */
export async function fetchWholeTree(): Promise<Organisation[] | undefined> {
  const reply = await get<Organisation[]>('/api/system/vornOrgs/synAll', { success: Array.isArray })
  if (!reply.ok) return undefined
  const tops = reply.body
  return tops.length > 1 ? [{ id: 0, orgName: '机构', orgType: 0, childOrgList: tops }] : tops
}

export const readUnit = (orgId: string) =>
  get<Unit>(`/api/system/vornOrgs/${encodeURIComponent(orgId)}`, { success: recordPresent })

export const readDriver = (driverId: string) =>
  get<{ data: Driver }>(`/api/talDrivers/${encodeURIComponent(driverId)}`, { success: dataPresent })

export const readPlateOfCar = (CarID: string | number) =>
  postForm<{ CarId: string; CarNo: string; platecolor: string; platecolorName: string; GROUPID: string }>(
    'CarManage/QueryCarByCarID.aspx',
    { CarID },
  )
