import { type Ref, watch } from 'vue'
import type { SentCar } from '@/features/vehicle-use/trip'
import { useLoaded } from '@/kit/loaded'
import { isUnanswered, type Reply } from '@/outside/backend'
import { type Bill, readBill } from './api'

/**
 * The bills of those leased cars that are back, read whenever the cars are. Not every bill is for everybody, nor has
 * every car one: where the server has none to tell it is left out, and one that was lost is asked for again.
 */
export function useBills(cars: Ref<SentCar[]>) {
  const bills = useLoaded<Bill[]>([], async () => {
    const back = cars.value.filter(({ returndate }) => returndate)
    const replies = await Promise.all(back.map(({ carSendId }) => readBill(carSendId)))
    const lost = replies.find(isUnanswered) as Reply<Bill[]> | undefined
    return lost ?? { ok: true, body: replies.flatMap((reply) => (reply.ok ? [reply.body] : [])) }
  })
  watch(cars, () => (bills.clear(), bills.load()), { immediate: true })
  return bills
}
