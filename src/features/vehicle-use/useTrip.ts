import { computed, reactive, type Ref, ref, toRef, watch } from 'vue'
import { readDriver } from '@/features/organisation/api'
import { useLoaded } from '@/kit/loaded'
import { toast } from '@/kit/messages'
import { listSentCars, readTrip } from './api'
import type { Trip, SentCar } from './trip'

/** The trip that a screen was opened for. `settled` tells that it has arrived or won't. */
export function useTrip(bizid = '', failed = '数据接口异常！') {
  const trip = useLoaded<Trip | undefined>(undefined, () => readTrip(bizid), undefined, failed)
  if (bizid) void trip.load()
  else toast('数据加载错误！')

  return { trip: toRef(trip, 'value'), settled: computed(() => !bizid || !trip.isAwaited) }
}

/** The cars sent for a trip; none until they have arrived. What waits for any car at all says nothing yet. */
export function useSentCars(bizid = '') {
  const cars = ref<SentCar[]>([])
  if (!bizid) return cars
  void listSentCars(bizid).then((reply) => {
    if (reply.ok) cars.value = (reply.body.data ?? []).filter(({ carno, carModel }) => carno || carModel)
  })
  return cars
}

/** The numbers of the drivers by their ids. A sent car does not carry them; one that cannot be had is left out. */
export function useDriverPhones(cars: Ref<SentCar[]>) {
  const phones = reactive<Partial<Record<string, string>>>({})
  watch(cars, (sent) =>
    sent.forEach(async ({ driverId }) => {
      if (!driverId) return
      const reply = await readDriver(driverId)
      if (reply.ok) phones[driverId] = reply.body.data.phonNum
    }),
  )
  return phones
}
