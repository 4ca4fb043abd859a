import { publicFun } from '@/kit/publicFun'
import { useDictionary } from '@/kit/reading/dictionary'
import { useRecord, withLoadState } from '@/kit/reading/loaded'
import type { Page } from '@/kit/reading/pagedList'
import { useSearchList } from '@/kit/reading/searchList'
import type { Card, Lines } from '@/kit/showing/lines'
import type { Code, Reply } from '@/outside/backend'
import { readSubAreas } from './api'
import type { VehicleRecord } from './records'

/** The filter fields that all lists of vehicles share. */
export const defaultVehicleFilter = {
  orgName: '',
  topGroupName: '',
  area: '',
  vin: '',
  vehicleType: '',
  carNo: '',
  powerType: '',
  brand: '',
  carColor: '',
  category: '',
}
export type VehicleFilter = typeof defaultVehicleFilter

/** The filter of lists that can also be searched by engine and period. */
export const noOwnedVehicle = {
  ...defaultVehicleFilter,
  engineNum: '',
  discharge: '',
  startTime: '',
  endTime: '',
}
export type OwnedVehicleFilter = typeof noOwnedVehicle

interface VehicleList<Filter> {
  defaultFilter: Filter
  load: (filter: Filter, page: number, size: number) => Promise<Reply<Page<VehicleRecord>>>
  size?: number
  wait?: number
}

/** A list of vehicles with a filter. `VehicleFields` contains the filter's fields. */
export const useVehicleList = <Filter extends VehicleFilter>(options: VehicleList<Filter>) =>
  useSearchList<VehicleRecord, Filter>({
    ...options,
    refused: '',
    pickers: ['groupTreeChooseList', 'carTreeChooseList'],
  })

/** Loads the dictionaries for the codes of a vehicle. */
export function useVehicleNames() {
  const types = useDictionary('pelVehicleTypes')
  const powers = useDictionary('pelPowerTypes')
  const natures = useDictionary('pelUseNatures')
  const colours = useDictionary('pelPlateColours')
  /** Returns the labels of a vehicle's codes. Lists also pass them to the detail screen. */
  const namesOf = (car: VehicleRecord) => ({
    carType: types.text(car.VEHICLETYPE),
    carNOColor: colours.text(car.CARNOCOLOR),
    powerType: powers.text(car.POWERTYPE),
    useType: natures.text(car.CATEGORY),
  })
  /** Creates the card of a vehicle. `own` contains the lines that only this list has. */
  function cardOf(car: VehicleRecord, own: Lines): Card {
    const { carType, powerType, useType } = namesOf(car)
    const lines: Lines = [
      ['单位名称', car.GROUPNAME],
      ...own,
      ['品牌型号', car.BRAND],
      ['车辆类型', carType],
      ['使用性质', useType],
      ['动力类型', powerType],
      ['排气量', car.DISCHARGE],
      ['车辆颜色', car.CARCOLOR],
      ['发动机号', car.ENGINENUM],
      ['上级直属单位', car.SUPERGROUP],
      ['所属区域', car.AREANAME],
    ]
    return { lead: [['', car.CARNO]], lines, serial: ['车架号', car.VIN] }
  }
  return { types, powers, natures, of: namesOf, cardOf }
}
export type VehicleNames = ReturnType<typeof useVehicleNames>

export const price = (value?: Code) => Number(value) > 0 && `${value}万元`
export const dayShown = (time?: Code) => publicFun.formatTimeShort(time).slice(0, 10)

/** The records that a list passes to the detail screen: the vehicle and the labels of its codes. */
export type HandedVehicle = { data: VehicleRecord } & ReturnType<VehicleNames['of']>

/** Loads the areas within the user's area, as options of a `ChoiceField`. */
export function useAreas() {
  const areas = useRecord(readSubAreas)
  return () => withLoadState(areas, areas.value)
}
