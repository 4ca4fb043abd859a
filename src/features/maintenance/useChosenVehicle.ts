import { ref, shallowRef, watch } from 'vue'
import { usePickedVehicle } from '@/features/organisation/usePickedVehicle'
import type { MaintenanceForm } from './records'

/** Puts the vehicle that a picker has answered with into an application. */
export function useChosenVehicle(form: () => MaintenanceForm | undefined) {
  const selectcarid = ref('')
  const vehicle = shallowRef<Partial<MaintenanceForm>>()
  const picked = usePickedVehicle(selectcarid, (card) => {
    vehicle.value = {
      carid: selectcarid.value,
      carno: card.carNo,
      carmodel: card.tcarModelIdStr ?? '',
      carbrand: card.vin ?? '',
    }
  })

  // Another picker may hand back the form as it was before the card arrived.
  watch([form, vehicle], ([held, chosen]) => Object.assign(held ?? {}, chosen))

  function forget() {
    picked.forget()
    vehicle.value = undefined
  }

  return { ...picked, selectcarid, forget }
}
