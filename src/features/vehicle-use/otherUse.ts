import { reactive, ref, toRefs } from 'vue'
import { usePickedVehicle } from '@/features/organisation/usePickedVehicle'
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
    'carApply-tips': fields.applymark,
  }

  // A car that has a driver of its own brings them along, unless another was picked while its card came.
  let driverBefore = ''
  const picked = usePickedVehicle(carId, ({ carNo, driverName, driverId, driverPhone }) => {
    const bringsDriver = driverName && form.driverId === driverBefore
    Object.assign(form, { carNo }, bringsDriver && { driverName, driverId, driverPhone })
  })

  function readCard() {
    driverBefore = form.driverId
    if (carId.value) void picked.readCard()
  }

  return { form, keys, cards: picked.cards, readCard }
}
