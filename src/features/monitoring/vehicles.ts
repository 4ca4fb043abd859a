import type { Organisation, VehicleLeaf } from '@/features/organisation/organisation'
import { publicFun } from '@/kit/publicFun'
import type { Code } from '@/outside/backend'
import type { Marker } from '@/outside/map'

/** A vehicle's state now, and the order that it serves. Each of the flags means yes with 1. */
export interface LiveInfo {
  carinfo?: {
    carno: string
    dept: string
    locationTime: string
    speed: Code
    locationStatus: Code
    /** Ignition. */
    acc: Code
    /** Reads the diagnostics port, not the bus. */
    adapt: Code
    onlineStatus: Code
    carStu: string
    LONGITUDE: Code
    LATITUDE: Code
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
  longitude: Code
  latitude: Code
  carno: string
  groupname: string
  /** 0 while the terminal is off. */
  term_statue: Code
  time: string
  speed: Code
}

export interface ParkingPoint {
  i_longitude: Code
  i_latitude: Code
  parkingStartTime: string
  /** Minutes. */
  parkingLastTime: Code
  place: string
}

export const parkingLength = (minutes: Code) =>
  `${Math.floor(Number(minutes) / 60)}小时${Math.floor(Number(minutes) % 60)}分钟`

/** Nothing where a coordinate is absent, empty, 0 or no number. */
export function positionOf(longitude?: Code | null, latitude?: Code | null) {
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

export type VehicleMarker = Marker & Pick<VehicleLeaf, 'carId'>

export const markerOf = ({ carId, carNo, carStatus, longitude, latitude }: VehicleLeaf): VehicleMarker => ({
  carId,
  position: [Number(longitude), Number(latitude)],
  picture: pictures[Number(carStatus)] ?? 'offline',
  label: carNo,
})
