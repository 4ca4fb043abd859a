import { type Ref, ref, watch } from 'vue'
import type { SentCar } from '@/features/vehicle-use/trip'
import { type Bill, readBill } from './api'

/** The bills of those leased cars that are back, read whenever the cars are; none are known before. */
export function useBills(cars: Ref<SentCar[]>) {
  const bills = ref<Bill[]>()
  async function read(sent: SentCar[]) {
    const back = sent.filter(({ returndate }) => returndate)
    const replies = await Promise.all(back.map(({ carSendId }) => readBill(carSendId)))
    bills.value = replies.flatMap((reply) => (reply.ok ? [reply.body] : []))
  }
  watch(cars, read, { immediate: true })
  return bills
}
