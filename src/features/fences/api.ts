import { asPage } from '@/kit/reading/pagedList'
import { type Code, get, mapBody, post, remove } from '@/outside/backend'
import { code0, dataOrNoError } from '@/outside/success'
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

/** Creates a fence, or changes the one with this `eId`. Without `coordinates`, its outline stays the same. */
export const saveFence = (fence: Fence) => post('/api/createElectronicFence', fence, { success: code0 })

export const deleteFence = (eId: Code) =>
  remove(`/api/delElectronicFence/${encodeURIComponent(eId)}`, { success: code0 })

/** Returns the ids of the fence's vehicles. */
export const fetchBinding = (fenceId: string) =>
  mapBody(
    get<{ data?: { carId: Code }[] }>(`/api/getCarFence/${encodeURIComponent(fenceId)}`, {
      success: dataOrNoError,
    }),
    ({ data }) => (Array.isArray(data) ? data : []).map(({ carId }) => carId),
  )

/** Replaces all vehicles that are bound to the fence. */
export const bindVehicles = (fenceId: string, carIds: Code[]) =>
  post('/api/carSelectFence', { carIds, fenceId }, { success: code0 })
