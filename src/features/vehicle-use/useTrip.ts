import { computed, reactive, type Ref, toRef, watch } from 'vue'
import { useLoaded } from '@/kit/reading/loaded'
import { toast } from '@/kit/showing/messages'
import { findDriverPhones, listSentCars, readTrip } from './api'
import type { SentCar, Trip } from './trip'

/** Loads a trip. `settled` becomes true after a success or a failure. Without `bizid`, shows `missing`. */
export function useTrip(bizid = '', { failed = '数据接口异常！', missing = '数据加载错误！' } = {}) {
  const trip = useLoaded<Trip | undefined>(undefined, () => readTrip(bizid), undefined, failed)
  if (bizid) void trip.load()
  else {
    Object.assign(trip, { isLoading: false, isAwaited: false })
    if (missing) toast(missing)
  }

  return {
    trip: toRef(trip, 'value'),
    settled: computed(() => !trip.isAwaited),
    source: trip,
    load: trip.load,
  }
}

/** Loads the cars of a trip, also those that still have to be sent. The list is empty while it loads. */
export function useSentCars(bizid = '') {
  const cars = useLoaded<SentCar[]>([], () => listSentCars(bizid))
  if (bizid) void cars.load()
  else Object.assign(cars, { isLoaded: true, isLoading: false, isAwaited: false })
  return cars
}

/** Loads the phone numbers of the drivers, by driver id. The assignments don't contain them. */
export function useDriverPhones(trip: Ref<Trip | undefined>, cars: Ref<SentCar[]>) {
  const phones = reactive<Partial<Record<string, string>>>({})
  watch([trip, cars], () =>
    cars.value.forEach(async ({ driverId, driverName }) => {
      if (!trip.value || !driverId || !driverName || phones[driverId]) return
      const reply = await findDriverPhones(driverName, trip.value.fleetid)
      for (const driver of reply.ok ? reply.body : []) phones[driver.driverId] = driver.phonNum
    }),
  )
  return phones
}
