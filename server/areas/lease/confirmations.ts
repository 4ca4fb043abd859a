import { defineTable, type Holder } from '../../core/records.ts'

/** What the unit last said to the bill of one leased car. With stars it is final. */
interface Confirmation {
  carSendId: string
  agrees: boolean
  /** Why it does not agree. */
  reason: string
  stars?: number
  userId: string
  time: string
}

export const confirmations = defineTable<Confirmation>('leaseConfirmations', 'carSendId')

/** A disagreement without stars stands until the return is corrected, or the unit settles the bill with stars. */
export const isDisputed = (platform: Holder, { carSendId }: { carSendId: string }) => {
  const said = confirmations(platform).find(carSendId)
  return Boolean(said && !said.stars)
}
