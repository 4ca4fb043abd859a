/** What one repair or servicing cost. */
export interface MaintenanceCost {
  maintenanceId: string
  /** Only who entered it may delete it. */
  createby?: string | number
  carNo: string
  carNoColor?: string
  vin?: string
  maintenanceType?: string | number
  repairBeginTime: string
  repairEndTime?: string
  repairCompanyName?: string
  price: string
  questionDesc?: string
}

export type NewMaintenanceCost = Record<
  | 'carId'
  | 'maintenanceType'
  | 'repairBeginTime'
  | 'repairEndTime'
  | 'repairCompanyName'
  | 'price'
  | 'questionDesc',
  string
>
