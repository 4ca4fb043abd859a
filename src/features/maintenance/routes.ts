import type { TaskReference } from '@/kit/deciding/task'
import { routes, withQuery } from '@/shell/navigation'

export const maintenanceRoutes = routes({
  repairapply: () => import('./screens/repairapply.vue'),
  repairCompanyList: {
    load: () => import('./screens/repairCompanyList.vue'),
    answers: [
      'info-repaircompanyname',
      'info-repaircompanyphone',
      'info-repaircompanyaddress',
      'info-repaircompanyid',
    ],
  },
  drivercontacts: {
    load: () => import('./screens/drivercontacts.vue'),
    answers: ['contactsName', 'contactsPhone', 'info-driverid'],
  },
  repaircheckList: () => import('./screens/repaircheckList.vue'),
  repaircheckdetail: withQuery<{ id: string } & Partial<TaskReference>>(
    () => import('./screens/repaircheckdetail.vue'),
  ),
  repairqueryList: () => import('./screens/repairqueryList.vue'),
  repairquerydetail: withQuery<{ id: string; CheckView: string }>(
    () => import('./screens/repairquerydetail.vue'),
  ),
  repairScoreList: () => import('./screens/repairScoreList.vue'),
  repairScoreDetail: withQuery<{ id: string }>(() => import('./screens/repairScoreDetail.vue')),
  repairdateList: () => import('./screens/repairdateList.vue'),
  repairAnalysis: () => import('./screens/repairAnalysis.vue'),
})
