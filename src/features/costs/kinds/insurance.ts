/** What one policy cost. The server takes several members under other names than it returns them. */
export interface InsuranceCost {
  id: string
  insuranceNo?: string
  insuranceType?: string
  insuranceCompanyName?: string
  insuranceAmount: string
  insuranceStartTime: string
  insuranceEndTime?: string
  insuranceMemo?: string
  unitName?: string
  carNo: string
  plateColor?: string
  carType?: string
  brandName?: string
  frameNo?: string
  engineId?: string
  loadNumber?: string | number
  registerDate?: string
}

export type NewInsuranceCost = Record<
  | 'carId'
  | 'insuranceNo'
  | 'insuranceType'
  | 'insuranceCompany'
  | 'insuranceAmount'
  | 'startTime'
  | 'endTime'
  | 'remark',
  string
>
