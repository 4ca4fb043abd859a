import { routes } from '@/shell/navigation'
import { answerPairs } from './organisation'

const organisationKeys = answerPairs.flat()
const baseTree = () => import('./screens/baseInfoTree.vue')

export const organisation = routes({
  baseInfoOrgTree: baseTree,
  baseInfoCarTree: baseTree,
  baseInfoDriverTree: baseTree,
  baseInfoOrgList: () => import('./screens/baseInfoOrgList.vue'),
  baseInfoDriverList: () => import('./screens/baseInfoDriverList.vue'),
  carDetail: () => import('./screens/carDetail.vue'),
  deptSelect: {
    load: () => import('./screens/deptSelect.vue'),
    answers: [...organisationKeys, 'info-parentOrgId', 'info-parentOrgName', 'info-form'],
  },
  departmentChooseList: {
    load: () => import('./screens/departmentChooseList.vue'),
    answers: [...organisationKeys, 'info-addForm'],
  },
  carTreeSelect: {
    load: () => import('./screens/carTreeSelect.vue'),
    answers: ['info-carId', 'info-carNo', 'selectcarid'],
  },
  carChoose: {
    load: () => import('./screens/carChoose.vue'),
    answers: ['selectcarid', 'info-carList', 'info-addForm', 'info-form'],
  },
  treeTest: () => import('./screens/treeTest.vue'),
})
