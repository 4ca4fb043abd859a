import { isLeaseUser } from '@/features/account/user'
import { fetchMapSummary } from '@/features/home/api'
import { readTree } from '@/features/organisation/api'
import { post } from '@/outside/backend'
import { recordPresent } from '@/outside/success'
import type { Diagnostics } from './diagnostics'
import type { LiveInfo, LivePoint } from './vehicles'

/** Suffix of the endpoints that serve the map of a leasing company. */
const edition = () => (isLeaseUser() ? '4lease' : '')

export const fetchOwnMapSummary = () => fetchMapSummary(edition())

interface VehicleFilter {
  carNo?: string
  orgName?: string
  orgNature?: string
  carStatus?: number
}

export const fetchPositions = (filter: VehicleFilter = {}) =>
  readTree(`/api/getOrgByCondition${edition()}`, filter)

const headers = { 'Content-Type': 'application/json;' }

export const fetchLiveInfo = (carid: string | number) =>
  post<LiveInfo>('/api/getMapCarsInfo', { carid }, { headers, success: recordPresent })

export const fetchLivePoint = (carid = '') =>
  post<LivePoint[]>('/api/getCarTrailNew', { carid }, { headers, success: Array.isArray })

export const fetchDiagnostics = (carId = '') =>
  post<Diagnostics[]>('/api/queryDriverData', { carId }, { success: Array.isArray })
