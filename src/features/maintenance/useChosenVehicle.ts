import { computed, ref } from 'vue'
import { fetchVehicleCard } from '@/features/organisation/vehicleCard'
import { toast } from '@/kit/messages'
import type { MaintenanceForm } from './records'

/** The vehicle that a picker has answered with. Nothing is sent while its card is on its way. */
export function useChosenVehicle(form: () => MaintenanceForm | undefined) {
  const selectcarid = ref('')
  const asked = ref<string>()
  const isAwaited = computed(() => asked.value === selectcarid.value)

  async function take() {
    const carid = selectcarid.value
    asked.value = carid
    const card = await fetchVehicleCard(carid)
    if (carid !== selectcarid.value) return
    asked.value = undefined
    if (!card) return toast.failed('获取数据失败！')
    const { carNo: carno, tcarModelIdStr: carmodel = '', vin: carbrand = '' } = card
    Object.assign(form() ?? {}, { carid, carno, carmodel, carbrand })
  }

  return { selectcarid, isAwaited, take }
}
