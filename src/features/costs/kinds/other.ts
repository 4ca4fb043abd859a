/** A cost that belongs to no other kind. */
export interface OtherCost {
  id: string
  carNo: string
  carNoColorName?: string
  orgName?: string
  place?: string
  price: string
  billNumber?: string
  startDate: string
  driverName?: string
  driverPhone?: string
  reason?: string
  /** The stored picture that goes with it. */
  annexUrl?: string
}

export type NewOtherCost = Record<
  'carId' | 'place' | 'price' | 'billNumber' | 'driverName' | 'driverPhone' | 'startDate' | 'reason',
  string
>
