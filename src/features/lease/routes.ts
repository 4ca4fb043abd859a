/*
 * Registers the lease screens under their route names. Each screen sits behind a dynamic import
 * inside a function, so its code is loaded when that function is called. Routes wrapped in
 * `withQuery` declare the parameters they are opened with, and those with `answers` name the keys
 * under which a choice is handed back to the form that opened them.
 */
import type { RowOffer } from '@/features/dispatch/routes'
import { rowKeys } from '@/features/dispatch/rowKeys'
import { routes, withQuery } from '@/shell/navigation'

export const leaseRoutes = routes({
  socialborrowApply: withQuery<{ bizId?: string }>(() => import('./screens/socialborrowApply.vue')),
  borrowcompany: withQuery<{ startTime: string; endTime: string; carModelId?: string }>({
    // `useRequest` binds these two keys to `assignTeam` and `companyName`. Renaming them on one
    // side only would lose the chosen company.
    load: () => import('./screens/borrowcompany.vue'),
    answers: ['info-borrowcompanyid', 'info-borrowcompanyname'],
  }),
  socialapplyReason: {
    // `useRequest` keeps the first key in the form and the second in the separate ref `reason`.
    load: () => import('./screens/socialapplyReason.vue'),
    answers: ['usereason', 'useReasonName'],
  },
  socialcontacts: {
    load: () => import('./screens/socialcontacts.vue'),
    answers: ['contactsName', 'contactsPhone'],
  },
  leaseComSelect: {
    load: () => import('./screens/leaseComSelect.vue'),
    answers: ['info-leaseGroupId', 'info-leaseGroupName'],
  },
  borrowcarSelect: withQuery<RowOffer>({
    // The answers are the keys of `rowKeys`, which `useRequest` passes as `ofRow`: this choice
    // belongs to a row of cars, not to the form as a whole.
    load: () => import('./screens/borrowcarSelect.vue'),
    answers: Object.keys(rowKeys),
  }),
  borrowdriverSelect: withQuery<RowOffer>({
    load: () => import('./screens/borrowdriverSelect.vue'),
    answers: Object.keys(rowKeys),
  }),
  querydetail: withQuery<{ id: string }>(() => import('./screens/querydetail.vue')),
  rentDetail: withQuery<{ id?: string }>(() => import('./screens/rentDetail.vue')),
  socialmoneydetail: withQuery<{ id: string }>(() => import('./screens/socialmoneydetail.vue')),
  companyqueryList: () => import('./screens/companyqueryList.vue'),
  companyquerydetail: withQuery<{ id?: string }>(() => import('./screens/companyquerydetail.vue')),
  socialmoneyList: () => import('./screens/socialmoneyList.vue'),
  leaseAnalysisReport: () => import('./screens/leaseAnalysisReport.vue'),
  dataCarRent: () => import('./screens/dataCarRent.vue'),
  dataCarRentTree: withQuery<{ startTime: string; endTime: string; carModelIds: string }>(
    () => import('./screens/dataCarRentTree.vue'),
  ),
  rentLogin: () => import('./screens/rentLogin.vue'),
  queryList: withQuery<{ bizid?: string; orgId?: string; orgName?: string }>(
    () => import('./screens/queryList.vue'),
  ),
})
