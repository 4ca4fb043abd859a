import { type Ref, watch } from 'vue'
import type { SentCar } from '@/features/vehicle-use/trip'
import { useLoaded } from '@/kit/loaded'
import type { Reply } from '@/outside/backend'
import { type Bill, readBill } from './api'

/** Not every bill is for everybody: one that is refused is left out, one that was lost is asked for again. */
const isLost = (reply: Reply<Bill>) => !reply.ok && !reply.refused && ![403, 404].includes(reply.status!)

/** The bills of those leased cars that are back, read whenever the cars are. */
export function useBills(cars: Ref<SentCar[]>) {
  const bills = useLoaded<Bill[]>([], async () => {
    const back = cars.value.filter(({ returndate }) => returndate)
    const replies = await Promise.all(back.map(({ carSendId }) => readBill(carSendId)))
    const lost = replies.find(isLost) as Reply<Bill[]> | undefined
    return lost ?? { ok: true, body: replies.flatMap((reply) => (reply.ok ? [reply.body] : [])) }
  })
  watch(cars, () => (bills.clear(), bills.load()), { immediate: true })
  return bills
}
