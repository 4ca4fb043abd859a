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

  // Runs again if another picker restores the form to its state before the card was loaded.
  watch([form, vehicle], ([held, chosen]) => Object.assign(held ?? {}, chosen))

  function forget() {
    picked.forget()
    vehicle.value = undefined
  }

  return { ...picked, selectcarid, forget }
}
