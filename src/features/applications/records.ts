import type { Code } from '@/outside/backend'

/** The open approval task of a vehicle. `taskId` is missing once the process is finished. */
export interface RowTask {
  taskId?: string
  processInstanceId: string
}

/** A vehicle that the user can pick for an application. */
export interface SelectableVehicle {
  carId: Code
  carNo: string
  /** Name of the department or fleet. */
  orgName?: string
  unitId?: Code
  unitName?: string
  /** Vehicle type. */
  modelName?: string
  /** Brand. */
  comsolidversion?: string
  vin?: string
  engineid?: string
  assetCardNum?: string
  /** Day of registration. */
  initalldate?: string
  driverMiles?: Code
  /** "0" is no. */
  newEnergyFlag?: Code
  vehicleUse?: string
}

/** A leader who can receive a copy of a decision. */
export interface ImportantLeader {
  UserId: string
  RealName?: string
}

/** Vehicles of a unit: the permitted number, the actual number, and the actual number by use. */
export type VehicleCondition = Record<
  | 'carOrgNum'
  | 'carRealNum'
  | 'communicationCar'
  | 'emergencyCar'
  | 'receptionCar'
  | 'carSecurity'
  | 'retirementCar'
  | 'otherCar',
  number
>
