import { type Ref, ref } from 'vue'
import { useVehicleCards } from '@/features/organisation/usePickedVehicle'
import type { VehicleCard } from '@/features/organisation/vehicleCard'
import { useHandover } from '@/kit/handover'
import { toast } from '@/kit/messages'
import { openScreen } from '@/shell/navigation'
import { draftOf, type Form } from './form'
import type { SelectableVehicle } from './records'

/** What a business takes from a picked vehicle into a row of its form. */
export interface Picking<Row> {
  /** The member that holds the plate: no vehicle is taken twice. */
  plate: keyof Row
  fields: (vehicle: SelectableVehicle) => Partial<Row>
  fromCard?: (card: Partial<VehicleCard>) => Partial<Row>
}

const noVehicle: SelectableVehicle = { carId: '', carNo: '' }

/** Lets the user pick the vehicle of a row. */
export function useVehiclePicker<Row extends object>(
  form: Ref<Form<Row>>,
  { plate, fields, fromCard }: Picking<Row>,
) {
  const vehicle = ref(noVehicle)
  const { isAwaited, readCard } = useVehicleCards()
  const { hold } = useHandover({
    pickers: ['carPurchaseSelectList'],
    fields: { ...draftOf(form), 'info-vehicle': vehicle },
    rows: () => form.value.vehicles,
    answered: (_, row) => row && take(row, vehicle.value),
  })

  /** What this vehicle lacks must not stay from the one before. */
  function fill(row: Row, filled: Partial<Row>) {
    for (const [name, value] of Object.entries(filled)) Object.assign(row, { [name]: value ?? '' })
  }

  function take(row: Row, picked: SelectableVehicle) {
    fill(row, fields(picked))
    if (!fromCard) return
    fill(row, fromCard({}))
    return readCard(
      row,
      picked.carId,
      (card) => fill(row, fromCard(card)),
      () => {
        fill(row, fields(noVehicle))
        toast.failed('获取数据失败！')
      },
    )
  }

  function pick(row: Row) {
    hold(row)
    const taken = form.value.vehicles.map((other) => other[plate])
    return openScreen('carPurchaseSelectList', {}, { taken })
  }

  return { pick, isAwaited }
}
