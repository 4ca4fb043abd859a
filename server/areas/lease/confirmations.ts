import { defineTable, type WithTables } from '../../core/records.ts'

/** The unit's last response to the bill of a leased car. A response with stars is final. */
interface Confirmation {
  carSendId: string
  agrees: boolean
  /** Reason for a disagreement, else empty. */
  reason: string
  stars?: number
  /** The company has corrected the return since, so the unit has to check the bill again. */
  isCorrected?: true
  userId: string
  time: string
}

export const confirmations = defineTable<Confirmation>('leaseConfirmations', 'carSendId')

interface Car {
  carSendId: string
}

/** True if the unit has disagreed with a bill and not settled it with stars yet. */
export const isContested = (platform: WithTables, { carSendId }: Car) => {
  const said = confirmations(platform).find(carSendId)
  return Boolean(said && !said.stars)
}

/** True while the company has to correct the return of a contested bill. */
export const isDisputed = (platform: WithTables, car: Car) =>
  isContested(platform, car) && !confirmations(platform).get(car.carSendId).isCorrected
