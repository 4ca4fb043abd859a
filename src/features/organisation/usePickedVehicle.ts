import { computed, type Ref, shallowReactive } from 'vue'
import { toast } from '@/kit/messages'
import type { Code } from '@/outside/backend'
import { onSessionRenewed, session } from '@/outside/session'
import { fetchVehicleCard, type VehicleCard } from './vehicleCard'

const sayFailed = (): unknown => toast.failed('获取数据失败！')

/**
 * The cards of the vehicles that a picker has answered with, each for the row that it was picked for; a form
 * sends nothing while one `isAwaited`. Only the card that was asked for last arrives in a row.
 */
export function useVehicleCards() {
  const awaited = shallowReactive(new Map<object, symbol>())
  /** Read again after the sign-in. After any other failure the user has gone on with what the form shows. */
  const missing = new Map<object, () => unknown>()

  async function readCard(
    row: object,
    carId: Code,
    arrived: (card: VehicleCard) => unknown,
    failed = sayFailed,
  ) {
    const own = Symbol()
    awaited.set(row, own)
    missing.delete(row)
    const card = await fetchVehicleCard(carId)
    if (awaited.get(row) !== own) return
    awaited.delete(row)
    if (card) arrived(card)
    else if (session.isOver()) missing.set(row, () => readCard(row, carId, arrived, failed))
    else failed()
  }

  function forget(row: object) {
    awaited.delete(row)
    missing.delete(row)
  }

  onSessionRenewed(() => missing.forEach((again) => again()))
  return { isAwaited: computed(() => awaited.size > 0), readCard, forget }
}

/** The card of the one vehicle of a form, which arrives only while its vehicle is still the picked one. */
export function usePickedVehicle(
  carId: Ref<string>,
  arrived: (card: VehicleCard) => void,
  failed = sayFailed,
) {
  const { isAwaited, ...cards } = useVehicleCards()

  function readCard() {
    const picked = carId.value
    const isPicked = () => picked === carId.value
    return cards.readCard(
      carId,
      picked,
      (card) => isPicked() && arrived(card),
      () => isPicked() && failed(),
    )
  }

  return { isAwaited, readCard, forget: () => cards.forget(carId) }
}
