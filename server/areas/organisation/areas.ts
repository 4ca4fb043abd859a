import { areaList } from '@vant/area-data'
import type { AreaNode } from '../../../src/features/organisation/areas.ts'

/** Division codes of the home province and its neighbours. */
const provinces = [360000, 330000, 340000, 350000, 420000, 430000, 440000]

const { province_list, city_list, county_list } = areaList

export const areaName = (code: unknown): string | undefined =>
  province_list[Number(code)] ?? city_list[Number(code)] ?? county_list[Number(code)]

/** Returns the codes between `pid` and `pid + span`, which are those of its divisions. */
const below = (list: object, pid: number, span: number) =>
  Object.keys(list)
    .map(Number)
    .filter((code) => code > pid && code < pid + span)

const node = (areaId: number, pid: number, childList: AreaNode[] = []): AreaNode => ({
  areaId,
  areaName: areaName(areaId)!,
  pid,
  childList,
})

const districtsOf = (city: number) => below(county_list, city, 100).map((district) => node(district, city))
const citiesOf = (province: number) =>
  below(city_list, province, 10_000).map((city) => node(city, province, districtsOf(city)))

export const areaTree = () => provinces.map((province) => node(province, 0, citiesOf(province)))
