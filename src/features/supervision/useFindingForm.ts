import { ref } from 'vue'
import { publicFun } from '@/kit/publicFun'
import { membersOf, useHandover, whole } from '@/kit/screen/handover'
import { useScreen } from '@/kit/screen/screen'
import type { Texts } from '@/kit/sending/failureText'
import { useWrite } from '@/kit/sending/write'
import type { Reply } from '@/outside/backend'
import type { RouteName } from '@/shell/navigation'
import { cardOrPlate, usePickedVehicle } from '../organisation/usePickedVehicle'
import type { VehicleCard } from '../organisation/vehicleCard'

interface Filling<Form> {
  /** What the vehicle's card fills in. */
  fill: (card: VehicleCard) => Partial<Form>
  /** Where a card can't be read, the plate has to do. */
  needsNoCard?: boolean
  picker?: 'carChoose' | 'carTreeSelect'
  /** Other pickers of the form, and the members that they answer. */
  pickers?: RouteName[]
  members?: Record<string, keyof Form>
}

/** What somebody has found out about a vehicle, and when: later than `now` it cannot be. */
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
      'info-addForm': whole(() => form),
      selectcarid: carId,
      'info-carNo': plate,
      ...membersOf(() => form, members),
    },
    answered: (picker) => picker === own && readCard(),
  })

  return {
    cards,
    now: publicFun.timeTypeChange2(new Date()),
    /** The list to which it leads back begins anew. */
    save: (request: () => Promise<Reply<unknown>>, texts: Texts & { lookIn: string }) =>
      write(request, { ...texts, after: () => answer({}) }),
  }
}
