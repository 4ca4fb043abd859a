import { given, routes, told } from '@/shell/navigation'
import type { AlarmQuery } from './alarm'

export const supervisionRoutes = routes({
  alarmList: told<AlarmQuery>(() => import('./screens/alarmList.vue')),
  carViolationAdd: () => import('./screens/carViolationAdd.vue'),
  carViolationDetail: told<{ id: string }>(() => import('./screens/carViolationDetail.vue')),
  carViolationList: () => import('./screens/carViolationList.vue'),

  privilegeCarList: () => import('./screens/privilegeCarList.vue'),
  privilegeStandardList: () => import('./screens/privilegeStandardList.vue'),

  municipalList: () => import('./screens/municipalList.vue'),
  addMunicipal: given(() => import('./screens/municipalInfo.vue'), { isNew: true }),
  municipalInfo: told<{ id: string }>(() => import('./screens/municipalInfo.vue')),

  supervisionCheckList: () => import('./screens/supervisionCheckList.vue'),
  addSupervisionCheck: given(() => import('./screens/supervisionCheckInfo.vue'), { isNew: true }),
  supervisionCheckInfo: told<{ id: string }>(() => import('./screens/supervisionCheckInfo.vue')),
})
