import { computed, ref, shallowRef, watch } from 'vue'
import { fetchVehicleCard } from '@/features/organisation/vehicleCard'
import { toast } from '@/kit/messages'
import type { MaintenanceForm } from './records'

/** The vehicle that a picker has answered with. Nothing is sent while its card is on its way. */
export function useChosenVehicle(form: () => MaintenanceForm | undefined) {
  const selectcarid = ref('')
  const asked = ref<string>()
  const vehicle = shallowRef<Partial<MaintenanceForm>>()

  // Another picker may hand back the form as it was before the card arrived.
  watch([form, vehicle], ([held, chosen]) => Object.assign(held ?? {}, chosen))

  async function take() {
    const carid = (asked.value = selectcarid.value)
    const card = await fetchVehicleCard(carid)
    if (carid !== asked.value) return
    asked.value = undefined
    if (!card) return toast.failed('获取数据失败！')
    vehicle.value = {
      carid,
      carno: card.carNo,
      carmodel: card.tcarModelIdStr ?? '',
      carbrand: card.vin ?? '',
    }
  }

  const forget = () => void (asked.value = vehicle.value = undefined)

  return { selectcarid, isAwaited: computed(() => asked.value !== undefined), take, forget }
}
