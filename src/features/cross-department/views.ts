import type { PelUser } from '@/features/pel/user'
import type { DictionaryName } from '@/outside/dictionaryTypes'
import { type DispatchedCar, isBack, isRated } from './records'

/** One request is dispatched, returned and rated: three views, each with its own states. */
export type ViewName = 'dispatch' | 'return' | 'rating'

interface View {
  title: string
  /** Its list at the service, by the end of the operation's name. */
  list: 'Dispatch' | 'Return' | 'Evaluation'
  /** What the list is sent also while it is empty. */
  always?: object
  closesOnReset?: true
  /** The words for its states, by their codes, and the table from which one is chosen. */
  states: string[]
  dictionary: DictionaryName
  detail: { route: `pelCrossDeptCar${'Assignment' | 'Return' | 'Score'}Detail`; title: string }
  /** How a request is asked for in this view. */
  asks: (user: PelUser) => object
  /** What is to be done about each of its cars. */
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
