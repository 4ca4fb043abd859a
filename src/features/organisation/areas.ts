import type { Code } from '@/outside/backend'

/** A province, a city or a district. */
export interface AreaNode {
  areaId: Code
  areaName: string
  /** 0 for a province. */
  pid: Code
  childList?: AreaNode[] | null
}

/** The `areaId` of each level, or an empty string. */
export type AreaChoice = Record<'province' | 'city' | 'area', Code>
