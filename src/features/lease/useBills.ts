import { type Ref, watch } from 'vue'
import type { SentCar } from '@/features/vehicle-use/trip'
import { ifReadable } from '@/kit/reading/ifReadable'
import { useLoaded } from '@/kit/reading/loaded'
import { type Bill, readBill } from './api'

/** The bills of those leased cars that are back, read whenever the cars are. One that cannot be read is left out. */
export function useBills(cars: Ref<SentCar[]>) {
  const bills = useLoaded<Bill[]>([], async () => {
    const back = cars.value.filter(({ returndate }) => returndate)
    const read = await Promise.all(back.map(({ carSendId }) => ifReadable(readBill(carSendId))))
    return { ok: true, body: read.filter((bill) => bill !== undefined) }
  })
  watch(cars, () => (bills.clear(), bills.load()), { immediate: true })
  return bills
}
