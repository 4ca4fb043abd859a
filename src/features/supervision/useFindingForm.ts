import { ref } from 'vue'
import { publicFun } from '@/kit/publicFun'
import { formAsField, membersOf, useHandover } from '@/kit/screen/handover'
import { useScreen } from '@/kit/screen/screen'
import { useWrite } from '@/kit/sending/write'
import type { Texts } from '@/kit/showing/failureText'
import type { Reply } from '@/outside/backend'
import type { RouteName } from '@/shell/navigation'
import { cardOrPlate, usePickedVehicle } from '../organisation/usePickedVehicle'
import type { VehicleCard } from '../organisation/vehicleCard'

interface Filling<Form> {
  /** Returns the form fields to fill from the vehicle's card. */
  fill: (card: VehicleCard) => Partial<Form>
  /** If the vehicle's card can't be loaded, `fill` gets only the plate. */
  needsNoCard?: boolean
  picker?: 'carChoose' | 'carTreeSelect'
  /** Further pickers of the form. `members` maps the keys of their results to form fields. */
  pickers?: RouteName[]
  members?: Record<string, keyof Form>
}

/** Form logic for a violation, a check or a complaint about a vehicle. `now` is the latest allowed time. */
export function useFindingForm<Form extends object>(
  form: Form,
  { fill, needsNoCard, picker: own = 'carChoose', pickers = [], members = {} }: Filling<NoInfer<Form>>,
) {
  const { answer } = useScreen()
  const write = useWrite()
  const carId = ref('')
  const plate = ref('')
  const { cards, readCard } = usePickedVehicle(
    carId,
    (card) => Object.assign(form, fill(card)),
    needsNoCard ? cardOrPlate(() => plate.value) : undefined,
  )

  useHandover({
    pickers: [own, ...pickers],
    fields: {
      'info-addForm': formAsField(() => form),
      selectcarid: carId,
      'info-carNo': plate,
      ...membersOf(() => form, members),
    },
    answered: (picker) => picker === own && readCard(),
  })

  return {
    cards,
    now: publicFun.timeTypeChange2(new Date()),
    /** Sends the form and returns to the list, which then reloads from the top. */
    save: (request: () => Promise<Reply<unknown>>, texts: Texts & { lookIn: string }) =>
      write(request, { ...texts, after: () => answer({}) }),
  }
}
