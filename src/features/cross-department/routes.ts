/*
 * Maps the route names of car lending between units to their screens and to the query each one
 * takes. Dispatch, return and rating share the list and detail screens, and the `view` prop tells
 * these which of the three they show. The screens for entering data are separate for each step.
 */
import type { Code } from '@/outside/backend'
import { routes, withProps, withQuery } from '@/shell/navigation'

/** `selectGroupIndex` is the index of the vehicle type, `selectCarIndex` that of the lending unit. */
interface ShareKeys {
  bizId: string
  selectGroupIndex: number
  selectCarIndex: number
}
interface RequestKeys {
  /** The id of the request. */
  bizId: string
  /**
   * "1" if the user's unit requests the cars, "0" if it lends them, as in `RequestRow`.
   */
  isApply?: '0' | '1'
  state?: Code
}
interface CarKeys {
  /** The ids of the request and of the car. */
  applyId: string
  carId: Code
}

/**
 * Shared loaders are functions, so a screen is imported only when its loader is called. Several
 * routes can use one loader, because `withProps` adds the view for each route.
 */
const list = () => import('./screens/pelCrossDeptCarAssignmentList.vue')
const detail = () => import('./screens/pelCrossDeptCarAssignmentDetail.vue')
/**
 * Serves only return and rating. Dispatch has no route for it.
 */
const carList = () => import('./screens/pelCrossDeptCarReturnCarList.vue')

/**
 * The names ending in `Detail` also appear in `views` as `detail.route`, so a renamed route has to
 * change in both places. The `view` values have to be names from `ViewName`, because they select
 * the entry of `views`.
 */
export const crossDepartmentRoutes = routes(
  {
    pelCrossDeptCarApply: () => import('./screens/pelCrossDeptCarApply.vue'),
    pelCrossDeptSelectGroup: withQuery<{ carNum: string; index: number }>({
      load: () => import('./screens/pelCrossDeptSelectGroup.vue'),
      answers: ['pelCrossDept-carList'],
    }),

    pelCrossDeptCarAssignmentList: withProps(list, { view: 'dispatch' }),
    pelCrossDeptCarAssignmentDetail: withQuery<RequestKeys>(withProps(detail, { view: 'dispatch' })),
    pelCrossDeptCarAssignmentOperation: withQuery<RequestKeys>(
      () => import('./screens/pelCrossDeptCarAssignmentOperation.vue'),
    ),
    pelCrossDeptCarAssignmentInput: withQuery<{ typeIndex?: number; isCheck?: 'true' }>({
      load: () => import('./screens/pelCrossDeptCarAssignmentInput.vue'),
      answers: ['AssignmentInput-carList', 'AssignmentInput-typeIndex'],
    }),

    pelCrossDeptCarReturnList: withProps(list, { view: 'return' }),
    pelCrossDeptCarReturnDetail: withQuery<RequestKeys>(withProps(detail, { view: 'return' })),
    pelCrossDeptCarReturnCarList: withQuery<ShareKeys>(withProps(carList, { view: 'return' })),
    pelCrossDeptCarReturnInput: withQuery<CarKeys>(() => import('./screens/pelCrossDeptCarReturnInput.vue')),

    pelCrossDeptCarScoreList: withProps(list, { view: 'rating' }),
    pelCrossDeptCarScoreDetail: withQuery<RequestKeys>(withProps(detail, { view: 'rating' })),
    pelCrossDeptCarScoreCarList: withQuery<ShareKeys>(withProps(carList, { view: 'rating' })),
    pelCrossDeptCarScoreInput: withQuery<CarKeys>(() => import('./screens/pelCrossDeptCarScoreInput.vue')),
  },
  { home: 'indexPEL' },
)
