import type { Organisation, VehicleLeaf } from '@/features/organisation/organisation'
import { publicFun } from '@/kit/publicFun'
import type { Marker } from '@/outside/map'

type Told = string | number

/** A vehicle's state now, and the order that it serves. Each of the flags means yes with 1. */
export interface LiveInfo {
  carinfo?: {
    carno: string
    dept: string
    locationTime: string
    speed: Told
    locationStatus: Told
    /** Ignition. */
    acc: Told
    /** Reads the diagnostics port, not the bus. */
    adapt: Told
    onlineStatus: Told
    carStu: string
    LONGITUDE: Told
    LATITUDE: Told
  }
  orderinfo?: {
    bizid: string
    linkman?: string
    reportlocation?: string
    reporttime?: string
    destination?: string
    returntime?: string
  }
}

/** Comes on the map's grid. */
export interface LivePoint {
  longitude: Told
  latitude: Told
  carno: string
  groupname: string
  /** 0 while the terminal is off. */
  term_statue: Told
  time: string
  speed: Told
}

export interface ParkingPoint {
  i_longitude: Told
  i_latitude: Told
  parkingStartTime: string
  /** Minutes. */
  parkingLastTime: Told
  place: string
}

export const parkingLength = (minutes: Told) =>
  `${Math.floor(Number(minutes) / 60)}小时${Math.floor(Number(minutes) % 60)}分钟`

/** Nothing where a coordinate is absent, empty, 0 or no number. */
export function positionOf(longitude?: Told | null, latitude?: Told | null) {
  const position = [Number(longitude), Number(latitude)] as const
  return position.every(Boolean) ? position : undefined
}

/** Those of the vehicles that have a position, moved onto the map's grid. */
export function shifted(vehicles: VehicleLeaf[]): VehicleLeaf[] {
  return vehicles
    .filter(({ longitude, latitude }) => positionOf(longitude, latitude))
    .map((vehicle) => {
      const [longitude, latitude] = publicFun.transform(Number(vehicle.longitude), Number(vehicle.latitude))
      return { ...vehicle, longitude, latitude }
    })
}

export const vehiclesIn = (units: Organisation[]): VehicleLeaf[] =>
  units.flatMap(({ childOrgList, carInfoVOList }) =>
    vehiclesIn(childOrgList ?? []).concat(carInfoVOList ?? []),
  )

const pictures: Record<number, Marker['picture']> = { 1: 'moving', 2: 'parked' }

export const markerOf = ({ carId, carNo, carStatus, longitude, latitude }: VehicleLeaf): Marker => ({
  key: carId,
  position: [Number(longitude), Number(latitude)],
  picture: pictures[Number(carStatus)] ?? 'offline',
  label: carNo,
})
