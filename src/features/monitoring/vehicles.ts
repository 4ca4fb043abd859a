import type { Organisation, VehicleLeaf } from '@/features/organisation/organisation'
import { publicFun } from '@/kit/publicFun'
import type { Code } from '@/outside/backend'
import type { Marker } from '@/outside/map'

/** Current state of a vehicle, and its order. `locationStatus`, `acc` and `onlineStatus` are 1 if on. */
export interface LiveInfo {
  carinfo?: {
    carno: string
    dept: string
    locationTime: string
    speed: Code
    locationStatus: Code
    /** Ignition. */
    acc: Code
    /** 1 if the terminal reads the OBD port, otherwise the terminal reads the CAN bus. */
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

/** Latest position of a vehicle, already in GCJ-02, the map's coordinate system. */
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

/** Returns `undefined` if a coordinate is missing, 0 or not a number. */
export function positionOf(longitude?: Code | null, latitude?: Code | null) {
  const position = [Number(longitude), Number(latitude)] as const
  return position.every(Boolean) ? position : undefined
}

/** Drops vehicles without a position, and converts the others to GCJ-02, the map's coordinate system. */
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
