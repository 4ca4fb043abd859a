import { ref } from 'vue'
import { publicFun } from '@/kit/publicFun'
import { membersOf, useHandover, whole } from '@/kit/screen/handover'
import { useScreen } from '@/kit/screen/screen'
import type { Texts } from '@/kit/sending/failureText'
import { useWrite } from '@/kit/sending/write'
import type { Code, Reply } from '@/outside/backend'
import type { RouteName } from '@/shell/navigation'
import { usePickedVehicle } from '../organisation/usePickedVehicle'
import type { VehicleCard } from '../organisation/vehicleCard'

interface Filling<Form> {
  /** What the vehicle's card fills in. */
  fill: (card: VehicleCard) => Partial<Form>
  /** For a form that does without a card that can't be read. */
  fetchCard?: (carId: Code) => Promise<VehicleCard | undefined>
  picker?: 'carChoose' | 'carTreeSelect'
  /** Other pickers of the form, and the members that pickers answer. */
  pickers?: RouteName[]
  members?: Record<string, keyof Form>
}

/** What somebody has found out about a vehicle, and when: later than `now` it cannot be. */
export function useFindingForm<Form extends object>(
  form: Form,
  { fill, fetchCard, picker: own = 'carChoose', pickers = [], members = {} }: Filling<NoInfer<Form>>,
) {
  const { answer } = useScreen()
  const write = useWrite()
  const carId = ref('')
  const { cards, readCard } = usePickedVehicle(carId, (card) => Object.assign(form, fill(card)), fetchCard)

  useHandover({
    pickers: [own, ...pickers],
    fields: { 'info-addForm': whole(() => form), selectcarid: carId, ...membersOf(() => form, members) },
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
