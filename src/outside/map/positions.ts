/** On the map's grid (GCJ-02). What a terminal has measured goes through `publicFun.transform` first. */
export type Position = readonly [longitude: number, latitude: number]

/** What changes in every frame is given as a function: then no component is drawn anew for it. */
export type Moving<Value> = Value | (() => Value)

export type Picture = 'moving' | 'parked' | 'offline' | 'car' | 'start' | 'end' | 'stop'

export interface Marker {
  position: Position
  picture: Picture
  /** Written below it where there is room, and read out. A marker with a label can be tapped. */
  label?: string
  /** Beside it at the deepest zoom, where vehicles stand close together. */
  labelAt?: 'left' | 'right'
}

/** Where a way last led, in degrees from the north. */
export function headingOf(way: readonly Position[]) {
  const to = way[way.length - 1]
  const from = way.filter(([longitude, latitude]) => longitude !== to[0] || latitude !== to[1]).pop() ?? to
  const east = (to[0] - from[0]) * Math.cos((to[1] * Math.PI) / 180)
  return (Math.atan2(east, to[1] - from[1]) * 180) / Math.PI
}
