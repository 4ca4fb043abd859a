import { type RouteName } from '@/shell/navigation'
import { ref } from 'vue'
import { membersOf, useHandover, whole } from '@/kit/handover'
import { usePickedVehicle } from '../organisation/usePickedVehicle'
import type { VehicleCard } from '../organisation/vehicleCard'

interface Filling<Form> {
  /** What the vehicle's card fills in. It is empty until the card of a new one has arrived. */
  fill: (card: Partial<VehicleCard>) => Partial<Form>
  picker?: 'carChoose' | 'carTreeSelect'
  /** Other pickers of the form, and the members that they answer. */
  pickers?: RouteName[]
  members?: Record<string, keyof Form>
}

/** The vehicle that a record is about. */
export function useVehicleInForm<Form extends object>(
  form: Form,
  { fill, picker: own = 'carChoose', pickers = [], members = {} }: Filling<NoInfer<Form>>,
) {
  const carId = ref('')
  const { isAwaited, readCard } = usePickedVehicle(carId, (card) => Object.assign(form, fill(card)))

  useHandover({
    pickers: [own, ...pickers],
    fields: { 'info-addForm': whole(() => form), selectcarid: carId, ...membersOf(() => form, members) },
    answered(picker) {
      if (picker !== own) return
      Object.assign(form, fill({}))
      return readCard()
    },
  })
  return isAwaited
}
