import { shallowRef } from 'vue'
import type { AreaChoice } from '@/features/organisation/areas'
import { useDictionary } from '@/kit/reading/dictionary'
import { type Code, isSame } from '@/outside/backend'
import { rectangleOver, type Shape, type ShapeKind } from '@/outside/map'

export interface FenceFields extends Partial<AreaChoice> {
  /** A new fence has none. */
  eId?: Code
  eName: string
  /** Value of the dictionary `fenceAlarmTypes`. */
  eAlarmtype: Code
  /** 1: the fence is watched; 1: only between the two times of each day. */
  eOn: Code
  timeOn: Code
  eStartime: string
  eEndtime: string
  /** Value of the dictionary `fenceShapes`. */
  areatype: Code
  /** Metres. */
  radius?: number
}

export interface Fence {
  electronicfences: FenceFields
  /** On the map's grid: the corners, or the centre of a circle. */
  coordinates?: { cLonx: number; cLaty: number; cSort: number }[]
}

/** What an editor is handed: the fence that is changed, a shape from the map, or both. */
export interface Edited {
  data: Fence
  shapeType: ShapeKind
  pointList: { lng: number; lat: number }[]
  radius?: number
}

const kinds = {
  Rectangle: { value: 1, text: '长方形' },
  Polygon: { value: 2, text: '多边形' },
  Circle: { value: 3, text: '圆形' },
  Area: { value: 4, text: '行政区域' },
}

export const isFenceOfKind = ({ electronicfences }: Fence, kind: keyof typeof kinds) =>
  isSame(electronicfences.areatype, kinds[kind].value)

export const isOn = (flag: Code) => parseInt(String(flag)) === 1

/** The kinds of fence as the server names them; their values are fixed, so its table may be missing. */
export function useAreaTypes() {
  const types = useDictionary('fenceShapes')
  return {
    codeOf(kind: keyof typeof kinds) {
      const { text, value } = kinds[kind]
      return Number(types.entries.find(({ dicDisplay }) => dicDisplay === text)?.dicValue ?? value)
    },
    textOf: (code: Code) =>
      types.entries.find(({ dicValue }) => isSame(dicValue, code))?.dicDisplay ??
      Object.values(kinds).find(({ value }) => isSame(value, code))?.text,
  }
}

export function useAlarmTypes() {
  const types = useDictionary('fenceAlarmTypes')
  return { types, entryOf: (code: Code) => types.entries.find(({ dicValue }) => isSame(dicValue, code)) }
}

/** Nothing for an administrative area, and for a fence without points. */
export function shapeOf(fence: Fence): Shape | undefined {
  const points = (fence.coordinates ?? []).map(({ cLonx, cLaty }) => [Number(cLonx), Number(cLaty)] as const)
  if (!points.length) return undefined
  if (isFenceOfKind(fence, 'Rectangle')) return rectangleOver(points)
  if (isFenceOfKind(fence, 'Polygon')) return { kind: 'Polygon', points }
  const radius = Number(fence.electronicfences.radius) || 0
  return isFenceOfKind(fence, 'Circle') ? { kind: 'Circle', points: [points[0]], radius } : undefined
}

/** The fence last changed or deleted. The map lets go of its copy, which would bring the old fields back. */
export const outdated = shallowRef<Fence>()
