import type { City, DispatchedCar, Filing } from '../../../src/features/cross-department/records.ts'
import type { Area } from '../../core/platform.ts'
import type { Query } from '../../core/queries.ts'
import { pelPage } from '../pel/pages.ts'
import { unitCode } from '../pel/users.ts'
import { detailIn, listIn, views } from './requests.ts'
import { seedRequests } from './seed.ts'
import { bringBack, type Dispatch, dispatch, end, file, lenders, rate } from './steps.ts'

const done = { message: '提交成功！' }

/** Units ask one another for cars, send them, take them back and rate them. */
export const crossDepartment: Area = {
  serve(platform) {
    const { pel } = platform

    pel('queryCity', ({ user }) => ({
      listData: lenders(platform)
        .filter(({ orgId }) => orgId !== user.unitId)
        .map((unit): City => ({ AREANAME: unit.orgName, AREACODE: unitCode(unit) })),
    }))
    pel<Filing>('transDepartment/addApplyInfo', ({ user, body }) => {
      file(platform, user, body)
      return done
    })

    const lists = { Dispatch: views.dispatch, Return: views.return, Evaluation: views.rating }
    for (const [name, view] of Object.entries(lists)) {
      pel<Query>(`transDepartment/queryListFor${name}`, ({ user, body }) => ({
        object: pelPage(listIn(platform, user, view, body), body),
      }))
    }
    pel('transDepartment/queryListForDispatchById', ({ user, body }) => {
      const { disState, returnState, evaState } = body
      const view = disState
        ? views.entry
        : returnState
          ? views.return
          : evaState
            ? views.rating
            : views.dispatch
      return { object: detailIn(platform, user, view, body.id) }
    })

    pel('transDepartment/finishApply', ({ user, body }) => {
      end(platform, user, body.id)
      return done
    })
    pel<Dispatch>('transDepartment/addDispatchCar', ({ user, body }) => {
      dispatch(platform, user, body)
      return done
    })
    pel<DispatchedCar>('transDepartment/addReturnInfo', ({ user, body }) => {
      bringBack(platform, user, body)
      return done
    })
    pel<{ carList: DispatchedCar[] }>('transDepartment/addEvaluationInfo', ({ user, body }) => {
      for (const car of body.carList) rate(platform, user, car)
      return done
    })
  },
  seed: seedRequests,
}
