/*
 * Registers the screens for requesting, approving and following trips under the names used for
 * navigation. Each component is imported inside a function, so its code loads only when that
 * function is called. Some entries also declare the type of their query or the keys of the values
 * they answer with.
 */
import { routes, withQuery } from '@/shell/navigation'
import type { TripKeys } from './trip'

/**
 * `tripKeys` binds the same keys to `contactsname` and `contactsmobile`, so both places must
 * change together.
 */
const contactKeys = ['carApply-userName', 'carApply-userPhone']
/**
 * These match `tripKeys`, but the errand form in `useOtherUse` names its places
 * `carApply-startPlace` and `carApply-endPlace`.
 */
const placeKeys = ['carApply-reportPlace', 'carApply-destination']

/**
 * `taskScreen` returns some of these names as plain strings, so renaming an entry means changing
 * it there as well.
 */
export const vehicleUseRoutes = routes({
  approvalList: withQuery<{ flag?: string }>(() => import('./screens/approvalList.vue')),
  approvalDetail: withQuery<TripKeys & { nodeName?: string }>(() => import('./screens/approvalDetail.vue')),
  otherUserCarApproval: withQuery<TripKeys>(() => import('./screens/otherUserCarApproval.vue')),
  otherUserCarApplyAgain: withQuery<TripKeys>(() => import('./screens/otherUserCarApplyAgain.vue')),
  carApplyAgain: withQuery<TripKeys>(() => import('./screens/carApplyAgain.vue')),
  orderList: withQuery<{ bizid?: string }>(() => import('./screens/orderList.vue')),
  orderDetail: withQuery<{ Bizid: string; carNoList?: string[] }>(() => import('./screens/orderDetail.vue')),
  orderEdit: withQuery<{ Bizid: string }>(() => import('./screens/orderEdit.vue')),
  carApplyDoneList: () => import('./screens/carApplyDoneList.vue'),
  carApplyDoneDetail: withQuery<{ Bizid: string }>(() => import('./screens/carApplyDoneDetail.vue')),
  carApply: withQuery<{ flag?: string }>(() => import('./screens/carApply.vue')),
  importantCarApply: () => import('./screens/importantCarApply.vue'),
  otherCarApply: () => import('./screens/otherCarApply.vue'),
  applyReason: {
    load: () => import('./screens/applyReason.vue'),
    answers: ['userCarReason', 'userCarReasonIndex', 'order-USEREASON'],
  },
  contacts: { load: () => import('./screens/contacts.vue'), answers: [...contactKeys, ...placeKeys] },
  selectContacts: withQuery<{ orgId?: string }>({
    // Answers with the contact only, whereas `contacts` can also answer with the two places.
    load: () => import('./screens/selectContacts.vue'),
    answers: contactKeys,
  }),
  usecontacts: withQuery<{ onlyid?: string }>(() => import('./screens/usecontacts.vue')),
})
