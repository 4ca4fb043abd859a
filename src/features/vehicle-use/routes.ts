import { routes } from '@/shell/navigation'

const contactKeys = ['carApply-userName', 'carApply-userPhone']
const placeKeys = ['carApply-reportPlace', 'carApply-destination']

export const vehicleUse = routes({
  approvalList: () => import('./screens/approvalList.vue'),
  approvalDetail: () => import('./screens/approvalDetail.vue'),
  otherUserCarApproval: () => import('./screens/otherUserCarApproval.vue'),
  otherUserCarApplyAgain: () => import('./screens/otherUserCarApplyAgain.vue'),
  carApplyAgain: () => import('./screens/carApplyAgain.vue'),
  orderList: () => import('./screens/orderList.vue'),
  orderDetail: () => import('./screens/orderDetail.vue'),
  carApplyDoneList: () => import('./screens/carApplyDoneList.vue'),
  carApplyDoneDetail: () => import('./screens/carApplyDoneDetail.vue'),
  carApply: () => import('./screens/carApply.vue'),
  importantCarApply: () => import('./screens/importantCarApply.vue'),
  otherCarApply: () => import('./screens/otherCarApply.vue'),
  applyReason: {
    load: () => import('./screens/applyReason.vue'),
    answers: ['userCarReason', 'userCarReasonIndex', 'order-USEREASON'],
  },
  contacts: { load: () => import('./screens/contacts.vue'), answers: [...contactKeys, ...placeKeys] },
  selectContacts: { load: () => import('./screens/selectContacts.vue'), answers: contactKeys },
  usecontacts: () => import('./screens/usecontacts.vue'),
})
