import type { Code } from '@/outside/backend'
import { given, routes, told } from '@/shell/navigation'

/** `selectGroupIndex` is the index of the vehicle type, `selectCarIndex` that of the lending unit. */
interface ShareKeys {
  bizId: string
  selectGroupIndex: number
  selectCarIndex: number
}
interface RequestKeys {
  /** The id of the request. */
  bizId: string
  isApply?: '0' | '1'
  state?: Code
}
interface CarKeys {
  /** The ids of the request and of the car. */
  applyId: string
  carId: Code
}

const list = () => import('./screens/pelCrossDeptCarAssignmentList.vue')
const detail = () => import('./screens/pelCrossDeptCarAssignmentDetail.vue')
const carList = () => import('./screens/pelCrossDeptCarReturnCarList.vue')

export const crossDepartmentRoutes = routes(
  {
    pelCrossDeptCarApply: () => import('./screens/pelCrossDeptCarApply.vue'),
    pelCrossDeptSelectGroup: told<{ carNum: string; index: number }>({
      load: () => import('./screens/pelCrossDeptSelectGroup.vue'),
      answers: ['pelCrossDept-carList'],
    }),

    pelCrossDeptCarAssignmentList: given(list, { view: 'dispatch' }),
    pelCrossDeptCarAssignmentDetail: told<RequestKeys>(given(detail, { view: 'dispatch' })),
    pelCrossDeptCarAssignmentOperation: told<RequestKeys>(
      () => import('./screens/pelCrossDeptCarAssignmentOperation.vue'),
    ),
    pelCrossDeptCarAssignmentInput: told<{ typeIndex?: number; isCheck?: 'true' }>({
      load: () => import('./screens/pelCrossDeptCarAssignmentInput.vue'),
      answers: ['AssignmentInput-carList', 'AssignmentInput-typeIndex'],
    }),

    pelCrossDeptCarReturnList: given(list, { view: 'return' }),
    pelCrossDeptCarReturnDetail: told<RequestKeys>(given(detail, { view: 'return' })),
    pelCrossDeptCarReturnCarList: told<ShareKeys>(given(carList, { view: 'return' })),
    pelCrossDeptCarReturnInput: told<CarKeys>(() => import('./screens/pelCrossDeptCarReturnInput.vue')),

    pelCrossDeptCarScoreList: given(list, { view: 'rating' }),
    pelCrossDeptCarScoreDetail: told<RequestKeys>(given(detail, { view: 'rating' })),
    pelCrossDeptCarScoreCarList: told<ShareKeys>(given(carList, { view: 'rating' })),
    pelCrossDeptCarScoreInput: told<CarKeys>(() => import('./screens/pelCrossDeptCarScoreInput.vue')),
  },
  { home: 'indexPEL' },
)
