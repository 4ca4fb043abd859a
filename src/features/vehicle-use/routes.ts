import { routes, told } from '@/shell/navigation'
import type { TripKeys } from './trip'

const contactKeys = ['carApply-userName', 'carApply-userPhone']
const placeKeys = ['carApply-reportPlace', 'carApply-destination']

export const vehicleUseRoutes = routes({
  approvalList: told<{ flag?: string }>(() => import('./screens/approvalList.vue')),
  approvalDetail: told<TripKeys & { nodeName?: string }>(() => import('./screens/approvalDetail.vue')),
  otherUserCarApproval: told<TripKeys>(() => import('./screens/otherUserCarApproval.vue')),
  otherUserCarApplyAgain: told<TripKeys>(() => import('./screens/otherUserCarApplyAgain.vue')),
  carApplyAgain: told<TripKeys>(() => import('./screens/carApplyAgain.vue')),
  orderList: told<{ bizid?: string }>(() => import('./screens/orderList.vue')),
  orderDetail: told<{ Bizid: string; carNoList?: string[] }>(() => import('./screens/orderDetail.vue')),
  orderEdit: told<{ Bizid: string }>(() => import('./screens/orderEdit.vue')),
  carApplyDoneList: () => import('./screens/carApplyDoneList.vue'),
  carApplyDoneDetail: told<{ Bizid: string }>(() => import('./screens/carApplyDoneDetail.vue')),
  carApply: told<{ flag?: string }>(() => import('./screens/carApply.vue')),
  importantCarApply: () => import('./screens/importantCarApply.vue'),
  otherCarApply: () => import('./screens/otherCarApply.vue'),
  applyReason: {
    load: () => import('./screens/applyReason.vue'),
    answers: ['userCarReason', 'userCarReasonIndex', 'order-USEREASON'],
  },
  contacts: { load: () => import('./screens/contacts.vue'), answers: [...contactKeys, ...placeKeys] },
  selectContacts: told<{ orgId?: string }>({
    load: () => import('./screens/selectContacts.vue'),
    answers: contactKeys,
  }),
  usecontacts: told<{ onlyid?: string }>(() => import('./screens/usecontacts.vue')),
})
