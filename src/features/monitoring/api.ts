import { isLeaseUser } from '@/features/account/user'
import { fetchMapSummary } from '@/features/home/api'
import type { Organisation } from '@/features/organisation/organisation'
import { post } from '@/outside/backend'
import { dataPresent, recordPresent } from '@/outside/success'
import type { Diagnostics } from './diagnostics'
import type { LiveInfo, LivePoint } from './vehicles'

/** The map of a leasing company has addresses of its own. */
const edition = () => (isLeaseUser() ? '4lease' : '')

export const fetchOwnMapSummary = () => fetchMapSummary(edition())

interface VehicleFilter {
  carNo?: string
  orgName?: string
  orgNature?: string
  carStatus?: number
}

export const fetchPositions = (filter: VehicleFilter = {}) =>
  post<{ data: Organisation[] }>(`/api/getOrgByCondition${edition()}`, filter, { success: dataPresent })

const headers = { 'Content-Type': 'application/json;' }

export const fetchLiveInfo = (carid: string | number) =>
  post<LiveInfo>('/api/getMapCarsInfo', { carid }, { headers, success: recordPresent })

export const fetchLivePoint = (carid = '') =>
  post<LivePoint[]>('/api/getCarTrailNew', { carid }, { headers, success: Array.isArray })

export const fetchDiagnostics = (carId = '') =>
  post<Diagnostics[]>('/api/queryDriverData', { carId }, { success: Array.isArray })
