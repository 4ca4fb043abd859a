type Id = string | number

/** A province, a city or a district. */
export interface AreaNode {
  areaId: Id
  areaName: string
  /** 0 for a province. */
  pid: Id
  childList?: AreaNode[] | null
}

/** The `areaId` of each level, or an empty text. */
export type AreaChoice = Record<'province' | 'city' | 'area', Id>
