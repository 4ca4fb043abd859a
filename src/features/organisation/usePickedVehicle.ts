import { computed, reactive, type Ref, shallowReactive } from 'vue'
import type { Source } from '@/kit/reading/loaded'
import { toast } from '@/kit/showing/messages'
import type { Code } from '@/outside/backend'
import { onSessionRenewed, session } from '@/outside/session'
import { fetchVehicleCard, readVehicleCard, type VehicleCard } from './vehicleCard'

const sayArrived = () => toast('车辆信息已获取，请核对后提交')

/**
 * Loads the card of the picked vehicle for each row of a form. Pass `cards` as `waits` to the form's buttons:
 * they are disabled while a card loads, and retry failed requests of the rows that `rows` still contains.
 */
export function useVehicleCards(rows?: () => object[], fetchCard = fetchVehicleCard) {
  const awaited = shallowReactive(new Map<object, symbol>())
  const missing = shallowReactive(new Map<object, () => Promise<unknown>>())
  const lost = () => [...missing].filter(([row]) => !rows || rows().includes(row))

  /** Ignores the response if the row has requested another card meanwhile. */
  async function readCard(row: object, carId: Code, arrived: (card: VehicleCard) => unknown) {
    const own = Symbol()
    awaited.set(row, own)
    missing.delete(row)
    const card = await fetchCard(carId)
    if (awaited.get(row) !== own) return
    awaited.delete(row)
    if (card) return arrived(card)
    missing.set(row, () => readCard(row, carId, (late) => (sayArrived(), arrived(late))))
    if (!session.isOver()) toast.failed('未能获取车辆信息，请重试或重新选择车辆')
  }

  function forget(row: object) {
    awaited.delete(row)
    missing.delete(row)
  }

  const cards: Source = reactive({
    isLoaded: computed(() => !awaited.size && !lost().length),
    isLoading: computed(() => awaited.size > 0),
    load: () => Promise.all(lost().map(([, again]) => again())),
  })
  onSessionRenewed(cards.load)
  return { cards, readCard, forget }
}

/** For forms that can be sent without a card: if the request fails, returns a card with only the plate. */
export const cardOrPlate = (plate: () => string) => async (carId: Code) => {
  const reply = await readVehicleCard(carId)
  if (reply.ok) return reply.body
  // If the session has expired, returns `undefined`. `useVehicleCards` then retries after the next sign-in.
  return session.isOver() ? undefined : { carId: '', carNo: plate() }
}

/** `useVehicleCards` for a form with one vehicle. Ignores a card if `carId` has changed meanwhile. */
export function usePickedVehicle(
  carId: Ref<string>,
  arrived: (card: VehicleCard) => unknown,
  fetchCard = fetchVehicleCard,
) {
  const { cards, ...all } = useVehicleCards(undefined, fetchCard)

  function readCard() {
    const picked = carId.value
    return all.readCard(carId, picked, (card) => picked === carId.value && arrived(card))
  }

  return { cards, readCard, forget: () => all.forget(carId) }
}
