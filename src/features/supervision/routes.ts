import { routes, withProps, withQuery } from '@/shell/navigation'
import type { AlarmQuery } from './alarm'

export const supervisionRoutes = routes({
  alarmList: withQuery<AlarmQuery>(() => import('./screens/alarmList.vue')),
  carViolationAdd: () => import('./screens/carViolationAdd.vue'),
  carViolationDetail: withQuery<{ id: string }>(() => import('./screens/carViolationDetail.vue')),
  carViolationList: () => import('./screens/carViolationList.vue'),

  privilegeCarList: () => import('./screens/privilegeCarList.vue'),
  privilegeStandardList: () => import('./screens/privilegeStandardList.vue'),

  municipalList: () => import('./screens/municipalList.vue'),
  addMunicipal: withProps(() => import('./screens/municipalInfo.vue'), { isNew: true }),
  municipalInfo: withQuery<{ id: string }>(() => import('./screens/municipalInfo.vue')),

  supervisionCheckList: () => import('./screens/supervisionCheckList.vue'),
  addSupervisionCheck: withProps(() => import('./screens/supervisionCheckInfo.vue'), { isNew: true }),
  supervisionCheckInfo: withQuery<{ id: string }>(() => import('./screens/supervisionCheckInfo.vue')),
})
