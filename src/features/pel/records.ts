import type { Code } from '@/outside/backend'

/** A vehicle in the lists of the pel service. Any field may be missing. */
export interface VehicleRecord {
  CARNO?: string
  VIN?: string
  BRAND?: string
  GROUPNAME?: string
  SUPERGROUP?: string
  AREANAME?: string
  AREACODE?: string
  VEHICLETYPE?: Code
  CARNOCOLOR?: Code
  ENGINENUM?: string
  DISCHARGE?: string
  CARCOLOR?: string
  POWERTYPE?: Code
  CATEGORY?: Code
  IDENTIFICATION?: Code
  /** In units of 10,000 yuan. */
  PURCHASEPRICE?: Code
  OBTAINDATE?: Code
  OBTAINTYPE?: Code
  MANAGEMENTTYPE?: Code
  MANAGEMENTDATESTR?: string
}

export const brands = ['大众', '本田', '别克', '起亚', '荣威', '雪佛兰', '依维柯', '北京现代', '江铃', '其他']
export const otherBrand = '其他'
