/** GCJ-02 coordinates, as the map uses them. Convert WGS-84 coordinates with `publicFun.transform` first. */
export type Position = readonly [longitude: number, latitude: number]

/** Pass a function for a value that changes in every frame: this avoids re-rendering the component. */
export type Moving<Value> = Value | (() => Value)

export type Picture = 'moving' | 'parked' | 'offline' | 'car' | 'start' | 'end' | 'stop'

export interface Marker {
  position: Position
  picture: Picture
  /** Shown below the marker if there is room. Only markers with a label are read out and take taps. */
  label?: string
  /** Side of the label at the deepest zoom level, set by `setApart` for markers that stand close together. */
  labelAt?: 'left' | 'right'
}

/** Returns the direction at the end of a track, in degrees clockwise from north. */
export function headingOf(way: readonly Position[]) {
  const to = way[way.length - 1]
  const from = way.filter(([longitude, latitude]) => longitude !== to[0] || latitude !== to[1]).pop() ?? to
  const east = (to[0] - from[0]) * Math.cos((to[1] * Math.PI) / 180)
  return (Math.atan2(east, to[1] - from[1]) * 180) / Math.PI
}
