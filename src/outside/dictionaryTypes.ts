/** The server's code tables, by their numbers on the wire. The local platform reads this too, so it imports nothing. */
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
}

export type DictionaryName = keyof typeof dictionaryTypes
