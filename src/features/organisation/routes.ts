/*
 * Declares the routes of the organisation, vehicle and driver screens, with the types of their
 * queries. Screens are imported inside functions, so their code is not loaded along with this
 * table. Pickers also list in `answers` the keys under which they return a choice.
 */
import { routes, withProps, withQuery } from '@/shell/navigation'
import type { BaseTreeName } from './baseTrees'
import { answerPairs } from './organisation'

/**
 * Flattens the six id and name pairs into 12 keys, so a pair added to `answerPairs` reaches both
 * organisation pickers.
 */
const organisationKeys = answerPairs.flat()
/**
 * Must stay equal to the keys that the function `vehicleKeys` in `organisation.ts` returns.
 */
const vehicleKeys = ['info-carId', 'info-carNo', 'selectcarid']
/**
 * The three trees share one screen, and `kind` tells it which entry of `baseTrees` applies.
 */
const baseTree = (kind: BaseTreeName) =>
  withQuery<{ type?: string; typename?: string }>(
    withProps(() => import('./screens/baseInfoTree.vue'), { kind }),
  )

interface UnitChoice {
  /** What the user may choose: 1 a department, 2 a fleet, 5 any organisation. */
  type?: 1 | 2 | 5
  /** With type 1, allows all organisations, not only departments. */
  chooseall?: 'true' | 1
}

export const organisationRoutes = routes({
  baseInfoOrgTree: baseTree('baseInfoOrgTree'),
  baseInfoCarTree: baseTree('baseInfoCarTree'),
  baseInfoDriverTree: baseTree('baseInfoDriverTree'),
  baseInfoOrgList: withQuery<{ orgId: string }>(() => import('./screens/baseInfoOrgList.vue')),
  baseInfoDriverList: withQuery<{ driverId: string }>(() => import('./screens/baseInfoDriverList.vue')),
  carDetail: withQuery<{ carId: string }>(() => import('./screens/carDetail.vue')),
  deptSelect: withQuery<UnitChoice>({
    load: () => import('./screens/deptSelect.vue'),
    answers: [...organisationKeys, 'info-parentOrgId', 'info-parentOrgName'],
  }),
  departmentChooseList: {
    load: () => import('./screens/departmentChooseList.vue'),
    answers: [...organisationKeys, 'info-parentOrgName'],
  },
  carTreeSelect: withQuery<{ late?: 1 }>({
    load: () => import('./screens/carTreeSelect.vue'),
    answers: vehicleKeys,
  }),
  carChoose: withQuery<{ leased?: 1; late?: 1 }>({
    load: () => import('./screens/carChoose.vue'),
    answers: vehicleKeys,
  }),
  carSelectList: withQuery<{ flag?: 1 | 2; typeIndex?: string }>({
    // Case matters here: `info-carid` is a different key from the `info-carId` of the other
    // vehicle pickers.
    load: () => import('./screens/carSelectList.vue'),
    answers: ['info-carid', 'info-name', 'info-Vin', 'info-groupid', 'info-groupname', 'CheckedKeys'],
  }),
  treeTest: () => import('./screens/treeTest.vue'),
})
