/** What one annual inspection cost, and how long it is valid. */
export interface InspectionCost {
  infoId: string
  areaCode: string
  carNo: string
  carNoColorName?: string
  unitName?: string
  inspectionPrice: string
  inspectionValidityStarttime: string
  inspectionValidityEndtime?: string
}

export type NewInspectionCost = Record<
  'carId' | 'inspectionPrice' | 'inspectionValidityStarttime' | 'inspectionValidityEndtime',
  string
>

/** A document of an inspection. */
export interface InspectionFile {
  id: string
  annexName: string
  createName: string
  createTime: string
}
