import { type Ref, ref } from 'vue'
import { useVehicleCards } from '@/features/organisation/usePickedVehicle'
import type { VehicleCard } from '@/features/organisation/vehicleCard'
import { useHandover } from '@/kit/screen/handover'
import { openScreen } from '@/shell/navigation'
import { draftOf, type Form } from './form'
import type { SelectableVehicle } from './records'

/** Maps a picked vehicle to the fields of a row. */
export interface Picking<Row> {
  /** Field with the plate, by which the picker refuses a vehicle that another row contains. */
  plate: keyof Row
  fields: (vehicle: SelectableVehicle) => Partial<Row>
  fromCard?: (card: VehicleCard) => Partial<Row>
}

/** Opens the vehicle picker for a row, and fills the row with the result. */
export function useVehiclePicker<Row extends object>(
  form: Ref<Form<Row>>,
  { plate, fields, fromCard }: Picking<Row>,
) {
  const vehicle = ref<SelectableVehicle>({ carId: '', carNo: '' })
  /** Plates of picked vehicles whose cards are still loading. The rows don't contain these plates yet. */
  const awaited = new WeakMap<Row, string>()
  const { cards, readCard, forget } = useVehicleCards(() => form.value.vehicles)
  const { hold } = useHandover({
    pickers: ['carPurchaseSelectList'],
    fields: { ...draftOf(form), 'info-vehicle': vehicle },
    rows: () => form.value.vehicles,
    answered: (_, row) => row && take(row, vehicle.value),
  })

  /** Clears fields for which the new vehicle has no value, so that none of the previous vehicle remains. */
  function fill(row: Row, filled: Partial<Row>) {
    for (const [name, value] of Object.entries(filled)) Object.assign(row, { [name]: value ?? '' })
  }

  function take(row: Row, chosen: SelectableVehicle) {
    if (!fromCard) return fill(row, fields(chosen))
    awaited.delete(row)
    // The user has picked the row's current vehicle again, so a card that is still loading isn't needed.
    if (chosen.carNo === row[plate]) return forget(row)
    awaited.set(row, chosen.carNo)
    return readCard(row, chosen.carId, (card) => {
      awaited.delete(row)
      fill(row, { ...fields(chosen), ...fromCard(card) })
    })
  }

  function pick(row: Row) {
    hold(row)
    // While the row's vehicle card is loading, the user may pick the current or the new vehicle again.
    const barring = form.value.vehicles.filter((other) => other !== row || !awaited.has(row))
    const taken = barring.flatMap((other) => [other[plate], awaited.get(other)])
    return openScreen('carPurchaseSelectList', {}, { taken })
  }

  return { pick, cards }
}
