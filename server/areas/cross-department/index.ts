/*
 * Registers the endpoints through which units ask each other for cars, send them, take them back
 * and rate them. Reading goes through a view, with which `listIn` and `detailIn` decide what a
 * user gets to see. Changes go to the functions of `steps.ts`, which check units and states
 * themselves, so the rights named here are only the first check.
 */
import type { City, DispatchedCar, Filing } from '../../../src/features/cross-department/records.ts'
import type { Area } from '../../core/platform.ts'
import type { Query } from '../../core/queries.ts'
import { Refusal } from '../../core/refusal.ts'
import { staff, whoMayChange, whoMaySee, withPermission } from '../../core/rights.ts'
import { pelPage } from '../pel/pages.ts'
import { unitCode } from '../pel/users.ts'
import { arranging, detailIn, listIn, requests, views } from './requests.ts'
import { seedRequests } from './seed.ts'
import { type Dispatch, end, fileRequest, lendCars, lenders, rateLentCar, returnLentCar } from './steps.ts'

const done = { message: '提交成功！' }

/** Loans of cars between units: requests, dispatch, returns and ratings. */
export const crossDepartment: Area = {
  serve(platform) {
    platform.fields({
      carTypeList: 'records',
      groupList: 'records',
      carList: 'records',
      carType: 'text',
      fromPlace: 'text',
      toPlace: 'text',
      applyReason: 'text',
      onsiteMan: 'text',
      driver: 'text',
    })
    const { pel } = platform

    // Leaves out the user's own unit, because `demandOf` refuses a unit that asks itself. The code
    // in AREACODE is what `demandOf` expects as `groupName`.
    pel('queryCity', withPermission(...arranging), ({ user }) => ({
      listData: lenders(platform)
        .filter(({ orgId }) => orgId !== user.unitId)
        .map((unit): City => ({ AREANAME: unit.orgName, AREACODE: unitCode(unit) })),
    }))
    pel<Filing>('transDepartment/addApplyInfo', withPermission(...arranging), ({ user, body }) => {
      fileRequest(platform, user, body)
      return done
    })

    const lists = { Dispatch: views.dispatch, Return: views.return, Evaluation: views.rating }
    for (const [name, view] of Object.entries(lists)) {
      pel<Query>(`transDepartment/queryListFor${name}`, staff, ({ user, body }) => ({
        object: pelPage(listIn(platform, user, view, body), body),
      }))
    }
    // The first flag that is set decides, so `disState` wins over `returnState`. `detailIn` still
    // refuses if the chosen view does not concern the user.
    pel('transDepartment/queryListForDispatchById', whoMaySee(requests, 'id'), ({ user, body }) => {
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

    // The access rule of `requests` lets only the requesting unit change a request, so a lender
    // can't end it.
    pel('transDepartment/finishApply', whoMayChange(requests, 'id', ...arranging), ({ user }, request) => {
      end(platform, user, request)
      return done
    })
    // Seeing the request is enough here, since a lender has no right to change it. `lendCars` then
    // looks for shares of the user's unit.
    pel<Dispatch>(
      'transDepartment/addDispatchCar',
      whoMaySee(requests, 'id', '车辆分派'),
      ({ user, body }) => {
        lendCars(platform, user, body)
        return done
      },
    )
    pel<DispatchedCar>('transDepartment/addReturnInfo', withPermission('车辆回场'), ({ user, body }) => {
      returnLentCar(platform, user, body)
      return done
    })
    pel<{ carList: DispatchedCar[] }>(
      'transDepartment/addEvaluationInfo',
      withPermission(...arranging),
      ({ user, body }) => {
        // Without this check, an empty list would skip the loop and still report success.
        if (!body.carList?.length) throw new Refusal('请先评价车辆')
        for (const car of body.carList) rateLentCar(platform, user, car)
        return done
      },
    )
  },
  seed: seedRequests,
}
