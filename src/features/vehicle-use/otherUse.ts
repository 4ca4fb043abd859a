import { reactive, ref, toRefs } from 'vue'
import { cardOrPlate, usePickedVehicle } from '@/features/organisation/usePickedVehicle'
import type { VehicleCard } from '@/features/organisation/vehicleCard'
import type { Choice } from '@/kit/reading/dictionary'

/** What a trip of other use is for. */
export const errands: Choice[] = [
  { text: '维保', value: '13' },
  { text: '洗车', value: '14' },
  { text: '年检', value: '17' },
  { text: '加油', value: '12' },
  { text: '其他', value: '16' },
]

export type OtherUse = ReturnType<typeof useOtherUse>['form']

/** The fields of a trip of other use, and the keys that carry them past the pickers of car and driver. */
export function useOtherUse() {
  const form = reactive({
    usereasonvalue: '',
    usereason: '',
    contactsname: '',
    contactsmobile: '',
    preusetime: '',
    prereturntime: '',
    startplace: '',
    toplace: '',
    carNo: '',
    driverName: '',
    driverId: '',
    driverPhone: '',
    applymark: '',
  })
  const carId = ref('')
  const chosenDriver = ref('')

  const fields = toRefs(form)
  const keys = {
    selectcarid: carId,
    'carApply-useReasonTypeValue': fields.usereasonvalue,
    'carApply-useReasonTypeKey': fields.usereason,
    'carApply-userName': fields.contactsname,
    'carApply-userPhone': fields.contactsmobile,
    'carApply-beginTime': fields.preusetime,
    'carApply-endTime': fields.prereturntime,
    'carApply-startPlace': fields.startplace,
    'carApply-endPlace': fields.toplace,
    'carApply-carNo': fields.carNo,
    // The picker names the plate too: it must never lag behind the chosen car.
    'info-carNo': fields.carNo,
    'carApply-driverName': fields.driverName,
    'carApply-driverId': fields.driverId,
    'carApply-driverPhone': fields.driverPhone,
    'carApply-chosenDriver': chosenDriver,
    'carApply-tips': fields.applymark,
  }

  let driverBefore = ''
  function takeCard({ carId: read, carNo, driverName = '', driverId = '', driverPhone = '' }: VehicleCard) {
    form.carNo = carNo
    // Another was picked while the card came.
    if (form.driverId !== driverBefore) return
    // Where the card can't be read, the former car's driver goes with that car. One who was chosen stays.
    if (driverName || (read === '' && driverBefore !== chosenDriver.value))
      Object.assign(form, { driverName, driverId: String(driverId), driverPhone })
  }
  const picked = usePickedVehicle(
    carId,
    takeCard,
    cardOrPlate(() => form.carNo),
  )

  function readCard() {
    driverBefore = form.driverId
    if (carId.value) void picked.readCard()
  }

  const keepDriver = () => void (chosenDriver.value = form.driverId)

  return { form, keys, cards: picked.cards, readCard, keepDriver }
}
