import type { RecentInsurer, SentPolicy, SentRating } from '../../../src/features/insurance/records.ts'
import { tasksOf } from '../../core/approvals.ts'
import { display } from '../../core/dictionaries.ts'
import { coded } from '../../core/endpoints.ts'
import { isWithin, organisations, unitOf } from '../../core/organisation.ts'
import type { Area, Platform } from '../../core/platform.ts'
import { filter, includes, oneOf, page, type Query, since, until } from '../../core/queries.ts'
import { permit, view } from '../../core/users.ts'
import { vehicleOnRecord } from '../fleet/vehicles.ts'
import { applicantsNode, compulsoryItem, status } from './codes.ts'
import { type Application, applications, asItStands, insuring, leadersNode } from './insurances.ts'
import { asPremiums, asRecord, asRow } from './replies.ts'
import { seedInsurances } from './seed.ts'
import {
  applicationFor,
  apply,
  designate,
  enterPolicy,
  type Filing,
  rate,
  recentInsurers,
  report,
} from './steps.ts'

/** A vehicle is insured: applied for, approved, given its insurer and its policy, and the insurer rated. */
export const insurance: Area = { serve, seed: seedInsurances }

/** Where that dictionary has a longer name than the premium. */
const premiumNames: Record<string, string> = {
  车辆损失险: '车损险',
  第三者责任险: '三责险',
  车上人员责任险: '车上人员险',
}

function covers({ policy }: Application, type: string) {
  const asked = premiumNames[type] ?? type
  if (asked === compulsoryItem) return Boolean(policy)
  return Boolean(policy?.commercial.some(({ name, cents }) => name === asked && cents))
}

function serve(platform: Platform) {
  const { get, post } = platform

  function list(among: Application[], search: Query) {
    const vehicle = ({ carId }: Application) => vehicleOnRecord(platform, carId)
    const standing = among.map((application) => asItStands(platform, application))
    const found = filter(standing, search, {
      carInsuranceId: ({ id }, text) => includes(id, text),
      carNo: (application, text) => includes(vehicle(application).carNo, text),
      frameNo: (application, text) => includes(vehicle(application).vin, text),
      applyStartTime: ({ applyTime }, bound) => since(applyTime, bound),
      applyEndTime: ({ applyTime }, bound) => until(applyTime, bound),
      insuranceStatus: (application, codes) => oneOf(application.status, codes),
      insuranceType: (application, code) => covers(application, display('insuranceTypes', code)),
      // Units apply, so a department is asked about through its unit.
      orgId: ({ orgId }, asked) => isWithin(platform, orgId, unitOf(platform, asked).orgId),
    }).sort((one, other) => other.applyTime.localeCompare(one.applyTime))
    const data = page(found, search.pageNum, search.pageSize, 1).map((one) => asRow(platform, one))
    return { data, totalSize: found.length }
  }

  post<Query>('/api/insurance/query', ({ body, user }) => {
    permit(user, '保险查询')
    const sees = view(platform, user)
    return list(
      applications(platform).rows.filter(({ orgId }) => sees(orgId)),
      body,
    )
  })

  // The client's two tabs leave out a status, so they are read as "waits for me" and "has been decided".
  post<Query>('/api/insurance/queryApproval', ({ body: { insuranceStatus, ...search }, user }) => {
    const open = tasksOf<Application>(platform, user, [insuring], 'open')
    const rejected = open.filter(({ task }) => task.node === applicantsNode)
    const own = oneOf(status.filed, String(insuranceStatus))
      ? open
      : [...rejected, ...tasksOf<Application>(platform, user, [insuring], 'done')]
    const { data, totalSize } = list([...new Set(own.map(({ record }) => record))], search)
    const withTasks = data.map((row) => {
      const task = open.find(({ record }) => record.id === row.carInsuranceId)?.task
      return { ...row, taskId: task?.taskId, nodeName: task?.node }
    })
    return { data: withTasks, totalSize }
  })

  get('/api/talCarInsurances/:id', ({ params, user }) =>
    asRecord(platform, applicationFor(platform, user, params.id)),
  )
  post(
    '/api/insurance/view',
    ({ body, user }) => asPremiums(applicationFor(platform, user, body.carInsuranceId)),
    coded,
  )

  // Names repeat, and nobody needs another's choice: the session says who asks.
  get(
    '/api/insurance/recentCompany/:name',
    ({ user }): RecentInsurer | undefined => {
      const insurer = organisations(platform).find(recentInsurers(platform).find(user.userId)?.insurerId)
      return (
        insurer && {
          insuranceCompanyName: insurer.orgName,
          insuranceCompanyPhone: insurer.chargetelforcar,
          insuranceAddress: insurer.gadderess,
        }
      )
    },
    coded,
  )

  post<Filing>('/api/insurance/apply', ({ body, user }) => apply(platform, user, body).id, coded)
  post(
    '/api/insurance/approve',
    ({ body, user }) => report(platform, user, body.carInsuranceId, leadersNode).id,
    coded,
  )
  post<Query>(
    '/api/insurance/specifyCompany',
    ({ body, user }) => designate(platform, user, body.carInsuranceId, body.insuranceCompanyName),
    coded,
  )
  post<SentPolicy>(
    '/api/insurance/completeCostDetail',
    ({ body, user }) => enterPolicy(platform, user, body),
    coded,
  )
  post<SentRating>('/api/insurance/completeScore', ({ body, user }) => rate(platform, user, body), coded)
}
