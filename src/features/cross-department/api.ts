/*
 * Sends the requests for lending cars between units, from filing and dispatching to the return and
 * the rating. Calls that need the user's account go through `asPelUser` or `pelPage`, which supply
 * its fields, while the others go straight to `pel`. `views` decides which endpoint a list uses
 * and which extra parameters it sends. A loaded request gets its missing nested lists filled in,
 * so callers can walk from vehicle type to unit to car without checking for them.
 */
import { asPelUser, pelPage, type PelUser } from '@/features/pel/user'
import { withoutEmpty } from '@/outside/address'
import { type Code, mapBody, pel, type Reply } from '@/outside/backend'
import type { City, CrossRequest, Demand, DispatchedCar, Filing, RequestRow } from './records'
import { type ViewName, views } from './views'

export const defaultRequestFilter = {
  id: '',
  state: '',
  apply: { startTime: '', endTime: '' },
  go: { startTime: '', endTime: '' },
}

export function listRequests(
  view: ViewName,
  { apply, go, id, state }: typeof defaultRequestFilter,
  page: number,
  size: number,
) {
  // `always` is spread before the entered filter, so the rating view sends `id: ''` until the user
  // enters an id, which then replaces it.
  const { list, always } = views[view]
  return pelPage<RequestRow>(
    `transDepartment/queryListFor${list}`,
    ({ user_id, AREACODE, GROUPNAME }) => ({
      USERID: user_id,
      areaCode: AREACODE,
      groupName: GROUPNAME,
      applyStartDate: apply.startTime || null,
      applyEndDate: apply.endTime || null,
      goStartDate: go.startTime || null,
      goEndDate: go.endTime || null,
      ...always,
      ...withoutEmpty({ id, state }),
    }),
    page,
    size,
  )
}

/** Adds empty arrays, because the server may leave out empty lists. */
const withLists = ({ typeList, ...request }: CrossRequest): CrossRequest => ({
  ...request,
  typeList: (typeList ?? []).map((demand) => ({
    ...demand,
    groupList: (demand.groupList ?? []).map((share) => ({ ...share, carList: share.carList ?? [] })),
  })),
})

/** Loads a request. `asks` returns the parameters that select a view, as in `views`. */
export const readRequest = (id: string, asks: (user: PelUser) => object) =>
  asPelUser(async (user): Promise<Reply<CrossRequest>> => {
    // `groupName` and `id` come after the view's parameters, so no view can replace them.
    const reply = await pel.post<{ object?: CrossRequest }>(
      'transDepartment/queryListForDispatchById',
      { ...asks(user), groupName: user.GROUPNAME, id },
      { keepsNulls: true },
    )
    if (!reply.ok) return reply
    const { object } = reply.body
    // The server reports a success without data if the request no longer exists.
    if (!object) return { ok: false, refused: true, body: {} }
    return { ok: true, body: withLists(object) }
  })

export const readCities = () =>
  mapBody(pel.post<{ listData?: City[] }>('queryCity', {}), ({ listData = [] }) => listData)

export const fileRequest = (filing: Filing) =>
  asPelUser(({ user_id, AREACODE, family_name, GROUPNAME }) =>
    pel.post('transDepartment/addApplyInfo', {
      USERID: user_id,
      areaCode: AREACODE,
      applyMan: family_name,
      groupName: GROUPNAME,
      ...filing,
    }),
  )

export const endRequest = (id: string) => pel.post('transDepartment/finishApply', { id })

/** The request contains cars twice: in the vehicle type and in the user's unit (first in `groupList`). */
export const sendCars = (id: string, demands: (Demand & { carList: DispatchedCar[] })[]) =>
  asPelUser(({ user_id, GROUPNAME }) =>
    pel.post('transDepartment/addDispatchCar', {
      USERID: user_id,
      carTypeList: demands.map((demand) => {
        // The first share is the one that gets the cars. It has to exist, because the next line
        // destructures it. The other shares are sent unchanged.
        const [own, ...others] = demand.groupList
        const { id: groupId, carNum } = own
        // Each car carries the count of its share: with a `carNum` of 2 and two cars, both cars
        // get 2.
        const carList = demand.carList.map((car) => ({ ...car, carNum }))
        return { ...demand, groupList: [{ ...own, carList }, ...others], carList, groupId, carNum }
      }),
      groupName: GROUPNAME,
      id,
    }),
  )

/**
 * Fits the reply that `useCarEntry` expects, which shows a non-empty `message` as a toast.
 */
interface Said {
  message?: string
}
export const returnLentCar = (car: DispatchedCar) => pel.post<Said>('transDepartment/addReturnInfo', car)
export const rateCar = (car: DispatchedCar, id: Code) =>
  pel.post<Said>('transDepartment/addEvaluationInfo', { carList: [car], id })
