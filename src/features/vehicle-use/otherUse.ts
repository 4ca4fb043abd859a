import { reactive, ref, toRefs } from 'vue'
import { cardOrPlate, usePickedVehicle } from '@/features/organisation/usePickedVehicle'
import type { VehicleCard } from '@/features/organisation/vehicleCard'
import type { Choice } from '@/kit/reading/dictionary'

/** Reasons for an errand (其他用车), with their codes. */
export const errands: Choice[] = [
  { text: '维保', value: '13' },
  { text: '洗车', value: '14' },
  { text: '年检', value: '17' },
  { text: '加油', value: '12' },
  { text: '其他', value: '16' },
]

export type OtherUse = ReturnType<typeof useOtherUse>['form']

/** The form of an errand (其他用车). Pass the returned `keys` to `useHandover` as `fields`. */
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
    // The vehicle picker returns the plate under this key, before the vehicle's card is loaded.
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
    // Keeps a driver whom the user picked while the vehicle's card was loading.
    if (form.driverId !== driverBefore) return
    // If the card failed to load (`read` is empty), removes the driver unless the user picked this driver.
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
