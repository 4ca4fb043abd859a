import { ref, shallowRef, watch } from 'vue'
import { usePickedVehicle } from '@/features/organisation/usePickedVehicle'
import type { MaintenanceForm } from './records'

/** Fills in the vehicle of an application after the user has picked one. */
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

  // Also watches the form: after another picker, it may be restored without the vehicle's data.
  watch([form, vehicle], ([held, chosen]) => Object.assign(held ?? {}, chosen))

  function forget() {
    picked.forget()
    vehicle.value = undefined
  }

  return { ...picked, selectcarid, forget }
}
