import { type Ref, ref } from 'vue'
import { toast } from '@/kit/messages'
import { onSessionRenewed, session } from '@/outside/session'
import { fetchVehicleCard, type VehicleCard } from './vehicleCard'

const sayFailed = (): unknown => toast.failed('获取数据失败！')

/**
 * The card of the vehicle that a picker has answered with; a form sends nothing while it `isAwaited`. Only the
 * card that `readCard` asked for last arrives, and only while its vehicle is still the picked one.
 */
export function usePickedVehicle(
  carId: Ref<string>,
  arrived: (card: VehicleCard) => void,
  failed = sayFailed,
) {
  const isAwaited = ref(false)
  let asked = 0
  /** Read again after the sign-in. After any other failure the user has gone on with what the form shows. */
  let missing: string | undefined

  async function readCard() {
    const [own, picked] = [++asked, carId.value]
    isAwaited.value = true
    const card = await fetchVehicleCard(picked)
    if (own !== asked) return
    isAwaited.value = false
    if (picked !== carId.value) return
    missing = !card && session.isOver() ? picked : undefined
    if (card) arrived(card)
    else if (!missing) failed()
  }

  function forget() {
    asked++
    missing = undefined
    isAwaited.value = false
  }

  onSessionRenewed(() => missing === carId.value && readCard())
  return { isAwaited, readCard, forget }
}
