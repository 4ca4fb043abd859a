/*
 * Serves the requests with which clients search, read and advance applications for vehicle
 * insurance. Handlers are registered together with a rule from `rights.ts` that decides who may
 * call them and, for existing applications, supplies the record. Changes go on to the functions of
 * `steps.ts`, and answers are shaped by those of `replies.ts`. Searches and the single record pass
 * through `withCurrentStatus` first, because the stored status can lag behind the open task.
 */
import type { RecentInsurer, SentPolicy, SentRating } from '../../../src/features/insurance/records.ts'
import { tasksOf } from '../../core/approvals.ts'
import { codeTable } from '../../core/codeTable.ts'
import { labelOf } from '../../core/dictionaries.ts'
import { type Call, withCode0 } from '../../core/endpoints.ts'
import { isWithin, organisations, unitOf } from '../../core/organisation.ts'
import type { Area, Platform } from '../../core/platform.ts'
import { filter, includes, notAfter, notBefore, oneOf, page, type Query } from '../../core/queries.ts'
import { everybody, visibleRecords, whoMaySee, withPermission } from '../../core/rights.ts'
import { matchesPlate, vehicleOnRecord } from '../fleet/vehicles.ts'
import { applicantsNode, compulsoryItem, insuranceStatus } from './codes.ts'
import { type Application, insurances, insuring, leadersNode, withCurrentStatus } from './insurances.ts'
import { asPremiums, asRecord, asRow } from './replies.ts'
import { seedInsurances } from './seed.ts'
import {
  applyForInsurance,
  designate,
  enterPolicy,
  type Filing,
  rateInsurer,
  recentInsurers,
  report,
} from './steps.ts'

/** Vehicle insurance: application, approval, choice of the insurer, policy and rating. */
export const insurance: Area = { serve, seed: seedInsurances }

/** Maps names of the dictionary `insuranceTypes` to those of the premiums, where they differ. */
const premiumNames: Record<string, string> = codeTable({
  车辆损失险: '车损险',
  第三者责任险: '三责险',
  车上人员责任险: '车上人员险',
})

/**
 * Tells whether the policy includes the insurance with this dictionary label. The label is first
 * translated, so 第三者责任险 is looked up as 三责险, while a label without an entry is used as it is.
 * Compulsory insurance counts as soon as a policy exists, but a commercial one needs a premium
 * other than 0 cents. An application without a policy covers nothing.
 */
function covers({ policy }: Application, type: string) {
  const asked = premiumNames[type] ?? type
  if (asked === compulsoryItem) return Boolean(policy)
  return Boolean(policy?.commercial.some(({ name, cents }) => name === asked && cents))
}

function serve(platform: Platform) {
  platform.fields({
    insuranceStartTime: 'time',
    insuranceEndTime: 'time',
    insuranceCostItems: 'records',
    insuranceStatus: 'list',
  })
  const { get, post } = platform

  // Both searches end here. The current status must be derived before filtering, because the
  // status criterion compares `application.status`: a policy left unrated for more than five days
  // is then found as rated, although its stored status differs. The newest applications come
  // first.
  function list(among: Application[], search: Query) {
    const vehicle = ({ carId }: Application) => vehicleOnRecord(platform, carId)
    const standing = among.map((application) => withCurrentStatus(platform, application))
    const found = filter(standing, search, {
      carInsuranceId: ({ id }, text) => includes(id, text),
      carNo: (application, text) => matchesPlate(platform)(vehicle(application), text),
      frameNo: (application, text) => includes(vehicle(application).vin, text),
      applyStartTime: ({ applyTime }, bound) => notBefore(applyTime, bound),
      applyEndTime: ({ applyTime }, bound) => notAfter(applyTime, bound),
      insuranceStatus: (application, codes) => oneOf(application.status, codes),
      insuranceType: (application, code) => covers(application, labelOf('insuranceTypes', code)),
      // Applications belong to units, so a search by department finds all applications of its unit.
      orgId: ({ orgId }, asked) => isWithin(platform, orgId, unitOf(platform, asked).orgId),
    }).sort((one, other) => other.applyTime.localeCompare(one.applyTime))
    // Only the requested page is turned into rows, while `totalSize` counts everything found.
    const data = page(found, search.pageNum, search.pageSize, 1).map((one) => asRow(platform, one))
    return { data, totalSize: found.length }
  }

  post(
    '/api/insurance/query',
    visibleRecords(insurances, '保险查询'),
    ({ body }: Call<Query>, applications) => list(applications, body),
  )

  // Status 0 selects the user's open tasks; other values select decided and returned applications. The status
  // isn't compared, because the client's two tabs together leave one out.
  post<Query>(
    '/api/insurance/queryApproval',
    everybody,
    ({ body: { insuranceStatus: asked, ...search }, user }) => {
      // Needed for either tab, since the open tasks also supply the task ids of the rows below.
      const open = tasksOf<Application>(platform, user, [insuring], 'open')
      // A returned application waits for its applicant as an open task, so it has to be added to
      // the decided ones explicitly.
      const rejected = open.filter(({ task }) => task.node === applicantsNode)
      // The status arrives as a list, and `String` turns `['0']` into `'0'`.
      const own = oneOf(insuranceStatus.filed, String(asked))
        ? open
        : [...rejected, ...tasksOf<Application>(platform, user, [insuring], 'done')]
      // A user can have handled several tasks of one application, for example before and after a
      // rejection. The set keeps one entry per record object, so the row isn't repeated.
      const { data, totalSize } = list([...new Set(own.map(({ record }) => record))], search)
      const withTasks = data.map((row) => {
        // Rows without an open task of this user get undefined for both fields.
        const task = open.find(({ record }) => record.id === row.carInsuranceId)?.task
        return { ...row, taskId: task?.taskId, nodeName: task?.node }
      })
      return { data: withTasks, totalSize }
    },
  )

  // `asRecord` explains a rejection by looking at the status, so it must be given the current one.
  get('/api/talCarInsurances/:id', whoMaySee(insurances, 'id'), (_, application) =>
    asRecord(platform, withCurrentStatus(platform, application)),
  )
  // Needs no current status, because the premiums depend on the policy alone. Before a policy is
  // entered the answer is undefined.
  post('/api/insurance/view', whoMaySee(insurances, 'carInsuranceId'), (_, application) =>
    asPremiums(application),
  )

  // Ignores `:name`, because names aren't unique; the session identifies the user.
  get(
    '/api/insurance/recentCompany/:name',
    everybody,
    ({ user }): RecentInsurer | undefined => {
      // A user without a recent insurer gets undefined rather than an object with empty fields.
      const insurer = organisations(platform).find(recentInsurers(platform).find(user.userId)?.insurerId)
      return (
        insurer && {
          insuranceCompanyName: insurer.orgName,
          insuranceCompanyPhone: insurer.chargetelforcar,
          insuranceAddress: insurer.gadderess,
        }
      )
    },
    withCode0,
  )

  // Checks a permission instead of a record, since a first filing has no record yet.
  post<Filing>(
    '/api/insurance/apply',
    withPermission('保险申请'),
    ({ body, user }) => applyForInsurance(platform, user, body).id,
    withCode0,
  )
  // The body isn't passed on: the decision was made when the leaders' task was completed, and this
  // call only reports it.
  post(
    '/api/insurance/approve',
    whoMaySee(insurances, 'carInsuranceId'),
    ({ user }, application) => report(platform, user, application, leadersNode).id,
    withCode0,
  )
  post(
    '/api/insurance/specifyCompany',
    whoMaySee(insurances, 'carInsuranceId'),
    ({ body, user }, application) => designate(platform, user, application, body.insuranceCompanyName),
    withCode0,
  )
  // The whole body goes to `enterPolicy`, which takes the application's id from it. The sample
  // data use the same function with the same shape.
  post<SentPolicy>(
    '/api/insurance/completeCostDetail',
    whoMaySee(insurances, 'carInsuranceId', '保险查询'),
    ({ body, user }) => enterPolicy(platform, user, body),
    withCode0,
  )
  post<SentRating>(
    '/api/insurance/completeScore',
    whoMaySee(insurances, 'carInsuranceId', '保险查询'),
    ({ body, user }) => rateInsurer(platform, user, body),
    withCode0,
  )
}
