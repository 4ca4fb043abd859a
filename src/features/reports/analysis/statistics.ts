/** Codes of the vehicle uses whose trips are counted. */
export const carUseIds = '1,2,7,8,9,12'

/** Tiles of "保障信息". A tap requests the values of each unit by `type`. Tiles without `type` don't open. */
export const tiles = [
  { field: 'summaryOfCount', label: '出车次数', decimals: 0, unit: '次', largeUnit: '万次', type: 4 },
  { field: 'totalMileage', label: '行驶里程', decimals: 1, unit: '公里', largeUnit: '万公里', type: 3 },
  { field: 'carUseNum', label: '保障人次', decimals: 0, unit: '人', largeUnit: '万人', type: 2 },
  { field: 'diaoduRate', label: '平台使用率', decimals: 2, unit: '%' },
  { field: 'carUseRate', label: '日均出车', decimals: 2, unit: '次/车', type: 1 },
  { field: 'usingRate', label: '日均出车', decimals: 2, unit: '小时/车' },
] as const

export type Tile = (typeof tiles)[number]
export type Statistic = Tile['field']
