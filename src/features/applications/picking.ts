import { type Ref, ref } from 'vue'
import { useVehicleCards } from '@/features/organisation/usePickedVehicle'
import type { VehicleCard } from '@/features/organisation/vehicleCard'
import { useHandover } from '@/kit/screen/handover'
import { openScreen } from '@/shell/navigation'
import { draftOf, type Form } from './form'
import type { SelectableVehicle } from './records'

/** What a business takes from a picked vehicle into a row of its form. */
export interface Picking<Row> {
  /** The member that holds the plate: no vehicle is taken twice. */
  plate: keyof Row
  fields: (vehicle: SelectableVehicle) => Partial<Row>
  fromCard?: (card: VehicleCard) => Partial<Row>
}

/** Lets the user pick the vehicle of a row. */
export function useVehiclePicker<Row extends object>(
  form: Ref<Form<Row>>,
  { plate, fields, fromCard }: Picking<Row>,
) {
  const vehicle = ref<SelectableVehicle>({ carId: '', carNo: '' })
  /** The plates whose cards are not there yet; they come into their rows with them. */
  const awaited = new WeakMap<Row, string>()
  const { cards, readCard, forget } = useVehicleCards(() => form.value.vehicles)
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

  function take(row: Row, chosen: SelectableVehicle) {
    if (!fromCard) return fill(row, fields(chosen))
    awaited.delete(row)
    // Back to the vehicle that the row still holds.
    if (chosen.carNo === row[plate]) return forget(row)
    awaited.set(row, chosen.carNo)
    return readCard(row, chosen.carId, (card) => {
      awaited.delete(row)
      fill(row, { ...fields(chosen), ...fromCard(card) })
    })
  }

  function pick(row: Row) {
    hold(row)
    // A row that awaits a card may take either of its two vehicles again.
    const barring = form.value.vehicles.filter((other) => other !== row || !awaited.has(row))
    const taken = barring.flatMap((other) => [other[plate], awaited.get(other)])
    return openScreen('carPurchaseSelectList', {}, { taken })
  }

  return { pick, cards }
}
