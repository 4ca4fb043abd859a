import { asPage, type Listed } from '@/kit/pagedList'
import { type Code, get } from '@/outside/backend'
import { persistent } from '@/outside/storage'
import { code0, status200 } from '@/outside/success'
import type { SelectableVehicle, VehicleCondition } from './records'

/** The vehicles of the user's own unit. */
export const listSelectable = (carNo: string, page: number, size: number) =>
  asPage(
    get<Listed<SelectableVehicle>>('/api/getCarChooseList4qe', {
      query: { carNo, page, size, orgId: persistent.read('unitId') },
      success: status200,
    }),
  )

export const readVehicleCondition = (unitId: Code) =>
  get<{ data: VehicleCondition }>(`/api/getDepartVehicleCondition/${encodeURIComponent(unitId)}`, {
    success: code0,
  })
