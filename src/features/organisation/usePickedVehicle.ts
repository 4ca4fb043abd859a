import { computed, reactive, type Ref, shallowReactive } from 'vue'
import type { Source } from '@/kit/reading/loaded'
import { toast } from '@/kit/showing/messages'
import type { Code } from '@/outside/backend'
import { onSessionRenewed, session } from '@/outside/session'
import { fetchVehicleCard, readVehicleCard, type VehicleCard } from './vehicleCard'

const sayArrived = () => toast('车辆信息已获取，请核对后提交')

/**
 * The cards of the vehicles that a picker has answered with, each for the row that it was picked for. The former
 * vehicle stays in its row until the new card `arrived`. Nothing is sent before: the buttons of the form wait for
 * `cards`, and ask again for one that was lost. `rows` tells which rows are still there.
 */
export function useVehicleCards(rows?: () => object[], fetchCard = fetchVehicleCard) {
  const awaited = shallowReactive(new Map<object, symbol>())
  const missing = shallowReactive(new Map<object, () => Promise<unknown>>())
  const lost = () => [...missing].filter(([row]) => !rows || rows().includes(row))

  /** Only the card that was asked for last arrives in a row. */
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

/** For a form that does without a card that can't be read: the vehicle is then known by its plate alone. */
export const cardOrPlate = (plate: () => string) => async (carId: Code) => {
  const reply = await readVehicleCard(carId)
  if (reply.ok) return reply.body
  // After a new sign-in it is asked for again.
  return session.isOver() ? undefined : { carId: '', carNo: plate() }
}

/** The card of the one vehicle of a form, which arrives only while its vehicle is still the picked one. */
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
