import { asPage } from '@/kit/reading/pagedList'
import { type Code, get, partOf, post, remove } from '@/outside/backend'
import { code0 } from '@/outside/success'
import type { Fence } from './fence'

export interface FencePage {
  totalSize: number
  electronicFencesParams: Fence[]
}

export const fetchFences = (_filter: void, page: number, pageSize: number) =>
  asPage(
    post<{ data?: FencePage }>(
      '/api/getElectronicFence',
      { pageNum: page + 1, pageSize },
      { success: code0, keepsNulls: true },
    ),
    ({ data }) => [data?.electronicFencesParams, data?.totalSize],
  )

/** Without `eId` it is a new one; without `coordinates` the outline stays. */
export const saveFence = (fence: Fence) => post('/api/createElectronicFence', fence, { success: code0 })

export const deleteFence = (eId: Code) =>
  remove(`/api/delElectronicFence/${encodeURIComponent(eId)}`, { success: code0 })

/** A reply without a list is a fence without vehicles, whatever its code. */
export const fetchBinding = (fenceId: string) =>
  partOf(
    get<{ data?: { carId: Code }[] }>(`/api/getCarFence/${encodeURIComponent(fenceId)}`, {
      success: () => true,
    }),
    ({ data }) => (Array.isArray(data) ? data : []).map(({ carId }) => carId),
  )

/** These vehicles take the place of all that were bound. */
export const bindVehicles = (fenceId: string, carIds: Code[]) =>
  post('/api/carSelectFence', { carIds, fenceId }, { success: code0 })
