import { routes } from '@/shell/navigation'
import { answerPairs } from './organisation'

export const organisation = routes({
  deptSelect: {
    load: () => import('./screens/deptSelect.vue'),
    answers: [...answerPairs.flat(), 'info-parentOrgId', 'info-parentOrgName', 'info-form'],
  },
})
