/** One stay in a car park. */
export interface ParkingCost {
  id: string
  carId: string
  carNo: string
  carNoColor?: string
  orgId?: string
  orgName?: string
  unitName?: string
  departmentName?: string
  fleetName?: string
  parkFee: string
  parkPlace?: string
  parkStartTime: string
  parkEndTime?: string
  billNumber?: string
  driverName?: string
  driverPhone?: string
  /** The stored picture of the receipt. */
  annexUrl?: string
}

export type NewParkingCost = Record<
  | 'carId'
  | 'parkFee'
  | 'parkPlace'
  | 'billNumber'
  | 'driverName'
  | 'driverPhone'
  | 'parkStartTime'
  | 'parkEndTime',
  string
>
