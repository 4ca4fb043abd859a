/** One refuelling or charge. */
export interface OilCost {
  areacode: string
  infoId: string
  carNo: string
  carNoColor?: string
  unitName?: string
  oilCardId?: string
  oilDate: string
  oilPrice: string
  /** Litres or kilowatt hours. */
  oilRise?: string
  oilPlace?: string
  oilType?: string
  driverName?: string
  driverPhone?: string
}

export const noOilCost = {
  carNo: '',
  departmentName: '',
  oilCardId: '',
  carNoColor: '',
  oilDate: '',
  oilPrice: '',
  driverId: '',
  driverName: '',
  driverPhone: '',
  oilRise: '',
  oilPlace: '',
  oilType: '',
  carId: '',
  departmentId: '',
  carNoColorstr: '',
}
export type NewOilCost = typeof noOilCost
