import { shallowRef } from 'vue'
import type { AreaChoice } from '@/features/organisation/areas'
import { useDictionary } from '@/kit/reading/dictionary'
import { type Code, isSame } from '@/outside/backend'
import { rectangleOver, type Shape, type ShapeKind } from '@/outside/map'

export interface FenceFields extends Partial<AreaChoice> {
  /** Missing for a new fence. */
  eId?: Code
  eName: string
  /** Value of the dictionary `fenceAlarmTypes`. */
  eAlarmtype: Code
  /** `eOn` 1 activates the fence. `timeOn` 1 limits this to the hours from `eStartime` to `eEndtime`. */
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
  /** The corners, or the centre of a circle, in GCJ-02. */
  coordinates?: { cLonx: number; cLaty: number; cSort: number }[]
}

/** Records that an editor gets: an existing fence, a shape drawn on the map, or both. */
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

/** Codes and labels of the kinds of fence. Uses fixed values if the server's dictionary isn't available. */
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

/** Returns `undefined` for an administrative area, and for a fence without points. */
export function shapeOf(fence: Fence): Shape | undefined {
  const points = (fence.coordinates ?? []).map(({ cLonx, cLaty }) => [Number(cLonx), Number(cLaty)] as const)
  if (!points.length) return undefined
  if (isFenceOfKind(fence, 'Rectangle')) return rectangleOver(points)
  if (isFenceOfKind(fence, 'Polygon')) return { kind: 'Polygon', points }
  const radius = Number(fence.electronicfences.radius) || 0
  return isFenceOfKind(fence, 'Circle') ? { kind: 'Circle', points: [points[0]], radius } : undefined
}

/** The fence that was last changed or deleted. `carFenceIndex` removes its outdated copy from the map. */
export const outdated = shallowRef<Fence>()
