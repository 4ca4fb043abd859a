import { routes, told } from '@/shell/navigation'
import type { AlarmQuery } from './alarm'

export const supervision = routes({
  alarmList: told<AlarmQuery>(() => import('./screens/alarmList.vue')),
  carViolationAdd: () => import('./screens/carViolationAdd.vue'),
  carViolationDetail: told<{ id: string }>(() => import('./screens/carViolationDetail.vue')),
  carViolationList: () => import('./screens/carViolationList.vue'),
})
