import { defineTable, type WithTables } from '../../core/records.ts'

/** What the unit last said to the bill of one leased car. With stars it is final. */
interface Confirmation {
  carSendId: string
  agrees: boolean
  /** Why it does not agree. */
  reason: string
  stars?: number
  /** The return was corrected since, and the unit looks at its bill again. */
  isCorrected?: true
  userId: string
  time: string
}

export const confirmations = defineTable<Confirmation>('leaseConfirmations', 'carSendId')

interface Car {
  carSendId: string
}

/** A bill that the unit once disagreed with stays open until it settles it with stars. */
export const isContested = (platform: WithTables, { carSendId }: Car) => {
  const said = confirmations(platform).find(carSendId)
  return Boolean(said && !said.stars)
}

/** Meanwhile it is its company's turn until the return is corrected. */
export const isDisputed = (platform: WithTables, car: Car) =>
  isContested(platform, car) && !confirmations(platform).get(car.carSendId).isCorrected
