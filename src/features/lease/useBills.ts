import { type Ref, watch } from 'vue'
import type { SentCar } from '@/features/vehicle-use/trip'
import { useLoaded } from '@/kit/reading/loaded'
import { bodyIfOk } from '@/kit/reading/timeouts'
import { type Bill, readBill } from './api'

/** Loads the bills of the returned cars whenever `cars` changes. Bills that fail to load are left out. */
export function useBills(cars: Ref<SentCar[]>) {
  const bills = useLoaded<Bill[]>([], async () => {
    const back = cars.value.filter(({ returndate }) => returndate)
    const read = await Promise.all(back.map(({ carSendId }) => bodyIfOk(readBill(carSendId))))
    return { ok: true, body: read.filter((bill) => bill !== undefined) }
  })
  watch(cars, () => (bills.clear(), bills.load()), { immediate: true })
  return bills
}
