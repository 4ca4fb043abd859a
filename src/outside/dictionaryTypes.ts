/**
 * The code tables of the servers: by numbers on the wire those of the main backend, by words those of the pel
 * service. The local platform reads this too, so it imports nothing.
 */
export const dictionaryTypes = {
  plateColours: 14,
  vehicleTypes: 17,
  useNatures: 18,
  powerTypes: 19,
  unitNatures: 25,
  unitLevels: 29,
  fenceAlarmTypes: 31,
  fenceShapes: 32,
  trafficViolations: 33,
  energyTypes: 34,
  tripStatuses: 35,
  useReasons: 36,
  insuranceTypes: 38,
  alarmTypes: 39,
  supervisionProblems: 42,
  supervisionHandlings: 43,
  leaseReasons: 46,
  applicationStages: 48,

  pelPlateColours: 'cpys',
  pelVehicleTypes: 'cllx',
  pelUseNatures: 'syxz',
  pelPowerTypes: 'dllx',
  pelDisplacements: 'discharge',
  pelMarkings: 'clbs',
  pelAcquisitions: 'qdfs',
  pelPriceBands: 'prices',
  pelDisposals: 'czfs',
  pelPassStages: 'txzspzt',
  pelPassStatuses: 'cxlbzt',
  pelDispatchStatuses: 'pczt',
  pelReturnStatuses: 'hczt',
  pelRatingStatuses: 'pjzt',
  pelAdjustmentLevels: 'bztzlc',
} as const

export type DictionaryName = keyof typeof dictionaryTypes
