/** On the map's grid (GCJ-02). What a terminal has measured goes through `publicFun.transform` first. */
export type Position = readonly [longitude: number, latitude: number]

export type Picture = 'moving' | 'parked' | 'offline' | 'car' | 'start' | 'end' | 'stop'

export interface Marker {
  key: string | number
  position: Position
  picture: Picture
  /** Written below it where there is room, and read out. A marker with a label can be tapped. */
  label?: string
  /** Where a car points, in degrees from the north. */
  direction?: number
}
