import { asPage } from '@/kit/reading/pagedList'
import { type Code, get, isSame, partOf, post, remove, type Reply } from '@/outside/backend'
import { anyReply, code0 } from '@/outside/success'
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

/** A single fence cannot be asked for, so the list is read until it turns up. Nothing when it is gone. */
export async function readFence(eId: Code, page = 0, seen = 0): Promise<Reply<Fence | undefined>> {
  const reply = await fetchFences(undefined, page, 100)
  if (!reply.ok) return reply as Reply<never>
  const { rows = [], total } = reply.body
  const fence = rows.find(({ electronicfences }) => isSame(electronicfences.eId, eId))
  const isLast = !rows.length || seen + rows.length >= total
  return fence || isLast ? { ok: true, body: fence } : readFence(eId, page + 1, seen + rows.length)
}

export const isDeleted = (eId: Code) => partOf(readFence(eId), (fence) => !fence)

export const fetchBinding = (fenceId: string) =>
  partOf(
    get<{ data?: { carId: Code }[] }>(`/api/getCarFence/${encodeURIComponent(fenceId)}`, {
      success: anyReply,
    }),
    ({ data }) => (data ?? []).map(({ carId }) => carId),
  )

/** These vehicles take the place of all that were bound. */
export const bindVehicles = (fenceId: string, carIds: Code[]) =>
  post('/api/carSelectFence', { carIds, fenceId }, { success: code0 })
