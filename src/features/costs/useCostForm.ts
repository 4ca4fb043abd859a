import { computed, reactive, shallowRef, toRef } from 'vue'
import { markField, showFieldError } from '@/kit/asking/faults'
import { formAsField, membersOf, useHandover } from '@/kit/screen/handover'
import { useScreen } from '@/kit/screen/screen'
import { useWrite } from '@/kit/sending/write'
import { usePickedVehicle } from '../organisation/usePickedVehicle'
import type { VehicleCard } from '../organisation/vehicleCard'
import type { CostKind, Driver } from './costKind'

/** Keys in which a picker returns the vehicle. The older picker also returns its unit (`olderKeys`). */
const pickedKeys = { 'info-carId': 'carId', 'info-carNo': 'carNo' } as const
const olderKeys = {
  'info-carid': 'carId',
  'info-name': 'carNo',
  'info-groupid': 'unitId',
  'info-groupname': 'unitName',
} as const

/** Removes separators and the country code 86, so that the number can be compared with the form's field. */
const mobileOf = (phone: unknown = '') =>
  String(phone)
    .replace(/\D/g, '')
    .replace(/^86(?=1\d{10}$)/, '')

/** Creates the form for a new cost. Pass `frame` to `RecordForm` and `plate` to `VehicleField`. */
export function useCostForm<Row extends object, Filter extends object, Form extends object>(
  { title, form: { blank, vehicleOf, fill, driverOf, checks, send, ...texts } }: CostKind<Row, Filter, Form>,
  picker: 'carTreeSelect' | 'carChoose' | 'carSelectList' = 'carTreeSelect',
) {
  const write = useWrite()
  const { answer } = useScreen()
  const form = reactive({ ...blank }) as Form
  const card = shallowRef<VehicleCard>()
  const picked = reactive({ carId: '', carNo: '', unitId: '', unitName: '' })
  const fetchCard = vehicleOf && (() => vehicleOf({ ...picked }))
  const { cards, readCard } = usePickedVehicle(toRef(picked, 'carId'), takeCard, fetchCard)
  const query = picker === 'carSelectList' ? { flag: 2 as const } : { late: 1 as const }
  const plate = computed(() => ({ carNo: picked.carNo, picker, query }))
  const frame = { waits: cards, send: onSubmit }

  useHandover({
    pickers: [picker],
    fields: {
      'info-cost': formAsField(() => form),
      'info-costVehicle': card,
      ...membersOf(() => picked, picker === 'carSelectList' ? olderKeys : pickedKeys),
    },
    answered: onSelect,
  })

  const driver = form as Partial<Driver>
  function isDriverTyped() {
    const { driverName = '', driverPhone = '' } = driverOf?.(card.value ?? {}) ?? {}
    const isOther = (typed = '', own: string) => typed !== '' && typed !== own
    return isOther(driver.driverName, driverName) || isOther(driver.driverPhone, driverPhone)
  }

  /** Clears the data of the previous vehicle, except for a driver that the user has typed. */
  function onSelect() {
    if (picked.carId === String(card.value?.carId)) return
    if (card.value) {
      if (picked.carNo === card.value.carNo) picked.carNo = ''
      for (const field of Object.keys(fill?.({}) ?? {})) Object.assign(form, { [field]: '' })
      if (driverOf && !isDriverTyped()) Object.assign(driver, { driverName: '', driverPhone: '' })
    }
    card.value = undefined
    return readCard()
  }

  function takeCard(found: VehicleCard) {
    markField()
    const read = { ...found, driverPhone: mobileOf(found.driverPhone) }
    if (driverOf && !isDriverTyped()) {
      const { driverName = '', driverPhone = '' } = driverOf(read)
      Object.assign(driver, { driverName, driverPhone })
    }
    card.value = read
    picked.carNo = read.carNo
    // Fills only empty fields, to keep what the user has typed meanwhile.
    const gaps = Object.entries(fill?.(read) ?? {}).filter(
      ([field, text]) => text && !form[field as keyof Form],
    )
    Object.assign(form, Object.fromEntries(gaps))
  }

  async function onSubmit() {
    const vehicle = card.value
    if (!vehicle) return showFieldError('车牌号不能为空!', '车牌号')
    const fault = checks(form, vehicle).find(Boolean)
    if (fault) return showFieldError(...fault)
    const after = () => answer({})
    await write(() => send({ ...form }, vehicle), { done: '添加成功！', ...texts, lookIn: title, after })
  }

  return { form, card, plate, frame }
}
