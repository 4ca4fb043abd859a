/** One passage of a toll road. */
export interface EtcCost {
  etcId: string
  carNo: string
  carnoColor?: string
  unitName?: string
  etcNo?: string
  amount: string
  billNumber?: string
  driverName?: string
  driverPhone?: string
  entryTime: string
  exitTime?: string
  drivingPath?: string
}

export type NewEtcCost = Record<
  | 'carId'
  | 'etcNo'
  | 'amount'
  | 'billNumber'
  | 'driverName'
  | 'driverPhone'
  | 'entryTime'
  | 'exitTime'
  | 'drivingPath',
  string
>
