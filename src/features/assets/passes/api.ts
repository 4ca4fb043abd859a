/*
 * Connects the pass screens to the server: paged lists, filing, decisions and confirmation. A list
 * query goes from the filter through `asked`, gets its status field in `passLists`, and comes back
 * through `list` as a page. Filing turns the shared form into the server's field names and picks
 * the operation from the id and the kind.
 */
import type { Business, Filter } from '@/features/applications/business'
import { submission } from '@/features/applications/decision'
import type { Form } from '@/features/applications/form'
import type { TaskChoice } from '@/kit/deciding/task'
import { asPage, type Listed } from '@/kit/reading/pagedList'
import { type Query, withoutEmpty } from '@/outside/address'
import { type Code, get, post, prepare } from '@/outside/backend'
import { persistent } from '@/outside/storage'
import { code0or100or200 } from '@/outside/success'
import { applyType, type PassApplication, type PassRow, type PassVehicle } from './records'

const resource = '/api/talCarpass'

const list = (operation: string, query: Query) =>
  asPage(get<Listed<PassRow>>(`${resource}/${operation}`, { query }))

/**
 * Pages count from 0 in the app and from 1 in the request, so page 0 is sent as `pageNum` 1. The
 * status is left out, because the two lists send it under different names.
 */
const asked = (filter: Filter, page: number, pageSize: number) => ({
  pageNum: page + 1,
  pageSize,
  startTime: filter.startTime,
  endTime: filter.endTime,
  departmentName: filter.orgName,
  departmentId: filter.orgId,
  carNo: filter.carNo,
  applyId: filter.number,
})

export const passLists: Business<PassRow>['lists'] = {
  waiting: (filter, page, size) =>
    list('getApproveDataList', { ...asked(filter, page, size), state: filter.status }),
  all: (filter, page, size) =>
    list('getApplyDataList', withoutEmpty({ ...asked(filter, page, size), lcstate: filter.status })),
}

/** Sends a new application or, with `id`, a returned one. */
export function filePasses(form: Form<PassVehicle>, id?: Code) {
  const userId = persistent.read('userId')
  const application: PassApplication = {
    id,
    applytype: form.kind,
    applyuser: form.contact,
    applyuserid: userId,
    userid: userId,
    groupid: form.orgId,
    groupname: form.orgName,
    liaisonman: form.contact,
    liaisonphone: form.phone,
    carlist: form.vehicles,
    multifiles: form.letters,
  }
  // The id decides first: a returned application of kind "1" goes to `updateOneRecord`, not to
  // `changeCarpass`. The kind matters only without an id.
  const operation = id ? 'updateOneRecord' : form.kind === applyType.new ? 'newCarpass' : 'changeCarpass'
  return post(`${resource}/${operation}`, application, { success: code0or100or200 })
}

/**
 * The last argument tells whether the choice is an approval. It depends on the exact label "通过" of
 * the chosen line.
 */
export const passSubmission = ({ id }: PassRow, choice: TaskChoice) =>
  submission(resource, id, choice, choice.line.name === '通过')

export const passConfirmation = ({ id, taskDTO }: PassRow, txcard: string) =>
  prepare('POST', `${resource}/confirm`, { txid: id, txcard, processInstanceId: taskDTO?.processInstanceId })
