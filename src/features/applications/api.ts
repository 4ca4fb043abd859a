import { asPage, type Listed } from '@/kit/reading/pagedList'
import { type Code, get, mapBody, postForm } from '@/outside/backend'
import { persistent } from '@/outside/storage'
import { code0, type Success } from '@/outside/success'
import type { ImportantLeader, SelectableVehicle, VehicleCondition } from './records'

/** Lists the vehicles of the user's own unit. */
export const listSelectable = (carNo: string, page: number, size: number) =>
  asPage(
    get<Listed<SelectableVehicle>>('/api/getCarChooseList4qe', {
      query: { carNo, page, size, orgId: persistent.read('unitId') },
    }),
  )

export const readVehicleCondition = (unitId: Code) =>
  get<{ data?: VehicleCondition }>(`/api/getDepartVehicleCondition/${encodeURIComponent(unitId)}`, {
    success: code0,
  })

/** The older interface returns these leaders under two paths, of which each business uses one. */
export const readImportantLeaders = (page: string, success?: Success) =>
  mapBody(postForm<{ dataList?: ImportantLeader[] }>(page, {}, success), ({ dataList = [] }) =>
    dataList.map(({ UserId: value, RealName }) => ({ text: RealName || '未知', value })),
  )
