import type { Code } from '@/outside/backend'

/** The task at which a vehicle waits; a finished one has its process only. */
export interface RowTask {
  taskId?: string
  processInstanceId: string
}

/** A vehicle that an application may name. */
export interface SelectableVehicle {
  carId: Code
  carNo: string
  /** Its department or fleet, and its unit. */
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

/** Whom the older interface offers as readers of a decision. */
export interface ImportantLeader {
  UserId: string
  RealName?: string
}

/** The vehicles that a unit may have and has, the latter also by their use. */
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
