import type { PelUser } from '@/features/pel/user'
import type { DictionaryName } from '@/outside/dictionaryTypes'
import { type DispatchedCar, isBack, isRated } from './records'

/** Each request appears in three lists, for dispatch, return and rating, with different statuses. */
export type ViewName = 'dispatch' | 'return' | 'rating'

interface View {
  title: string
  /** The end of the endpoint's name, as in `queryListForDispatch`. */
  list: 'Dispatch' | 'Return' | 'Evaluation'
  /** Parameters of the list that are sent even if they are empty. */
  always?: object
  closesOnReset?: true
  /** `states` contains the labels by status code, `dictionary` the options of the filter. */
  states: string[]
  dictionary: DictionaryName
  detail: { route: `pelCrossDeptCar${'Assignment' | 'Return' | 'Score'}Detail`; title: string }
  /** Returns the parameters for loading a request in this view. */
  asks: (user: PelUser) => object
  /** Returns true if the car has been returned or rated, depending on the view. */
  isDone?: (car: DispatchedCar) => boolean
}

export const views: Record<ViewName, View> = {
  dispatch: {
    title: '派车列表',
    list: 'Dispatch',
    closesOnReset: true,
    states: ['待分派', '部分分派', '已分派', '已终止'],
    dictionary: 'pelDispatchStatuses',
    detail: { route: 'pelCrossDeptCarAssignmentDetail', title: '派车详情' },
    asks: () => ({}),
  },
  return: {
    title: '车辆回场',
    list: 'Return',
    states: ['未回场', '已回场', '部分回场'],
    dictionary: 'pelReturnStatuses',
    detail: { route: 'pelCrossDeptCarReturnDetail', title: '回场详情' },
    asks: ({ user_id: USERID }) => ({ USERID, returnState: true }),
    isDone: isBack,
  },
  rating: {
    title: '司机评价',
    list: 'Evaluation',
    always: { id: '' },
    closesOnReset: true,
    states: ['未评价', '已评价', '部分评价'],
    dictionary: 'pelRatingStatuses',
    detail: { route: 'pelCrossDeptCarScoreDetail', title: '评价详情' },
    asks: ({ user_id: USERID }) => ({ USERID, evaState: true }),
    isDone: isRated,
  },
}
