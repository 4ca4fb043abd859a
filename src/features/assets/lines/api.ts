/*
 * Holds the requests for purchases and disposals, which share their endpoints and are told apart
 * by `fromWhere`. Lists and reads fetch applications and their lines, `sendTo` builds the two
 * functions that send a form, and the remaining functions act on a single line, identified by its
 * `did`.
 */
import type { Filter, List } from '@/features/applications/business'
import { workflowAt } from '@/features/applications/decision'
import { type Form, text200 } from '@/features/applications/form'
import { asPage, type Listed } from '@/kit/reading/pagedList'
import { type Code, get, post, prepare, sendPrepared } from '@/outside/backend'
import { code200, recordPresent } from '@/outside/success'
import type { AssetApplication, AssetHead, AssetLine, AssetPapers, SentAssetLine } from './records'

/** Creates the lists of purchases or disposals. `own` returns the filter fields that only one of them has. */
export function assetLists(fromWhere: string, own: (filter: Filter) => object) {
  // The two endpoints expect the status under different names, so the name is passed in and used
  // as a computed key below.
  const list =
    (path: string, status: 'flowStatus' | 'endStatus'): List<AssetLine> =>
    (filter, page, size) => {
      // `own` is spread last, so its fields win over the common ones of the same name.
      const query = {
        page,
        size,
        fromWhere,
        starTime: filter.startTime,
        endTime: filter.endTime,
        carNo: filter.carNo,
        bizid: filter.number,
        orgNature: filter.nature,
        [status]: filter.status,
        orgId: filter.orgId || undefined,
        ...own(filter),
      }
      return asPage(get<Listed<AssetLine>>(path, { query }))
    }
  return {
    waiting: list('/api/buyOrHandleTodo', 'flowStatus'),
    all: list('/api/queryBuyOrHandle', 'endStatus'),
  }
}

/**
 * Reads the application's common data by its number, whereas `readLine` reads one vehicle by
 * `did`.
 */
export const readHead = (bizid = '') =>
  get<AssetHead>(`/api/talBuycarApplys/${encodeURIComponent(bizid)}`, {
    success: recordPresent,
    keepsNulls: true,
  })

export const readLine = (did: Code = '') =>
  get<AssetLine>(`/api/talOrviBuycarDetails/${encodeURIComponent(did)}`, { success: recordPresent })

type Kept = Partial<AssetApplication['baseInfo']>

/**
 * `kept` is spread last, so it overrides the blank remark and comments, and also the unit and
 * contact from the form if it contains them. Without it, both texts are sent empty.
 */
const sendTo =
  (path: string) =>
  (form: Form<unknown>, purchaseInfo: SentAssetLine[], kept: Kept = {}) => {
    const head = { orgId: form.orgId, linkman: form.contact, linkmantel: form.phone }
    const application: AssetApplication = {
      baseInfo: { ...head, applyremark: '', firstlvlcomments: '', ...kept },
      attachment: [],
      multifiles: form.letters,
      purchaseInfo,
    }
    return post(path, application, { success: text200, headers: { 'Content-Type': 'application/json;' } })
  }
export const fileLines = sendTo('/api/talBuycarApply')
export const fileLineAgain = sendTo('/api/updateTalBuycarApply')

type Patch = AssetPapers & { endsttaus?: number }

/**
 * Only prepares the request, so that a caller can send it later or hand it on; `patchLine` sends
 * it at once.
 */
export const linePatch = (did: Code, patch: Patch) =>
  prepare('POST', '/api/talOrviBuyCarDetail/addUrl', { did, ...patch }, 'code0')
export const patchLine = (did: Code, patch: Patch) => sendPrepared(linePatch(did, patch))

const workflow = workflowAt('/api/buyOrHandle')
export const lineCompletion = workflow.completion
/**
 * The workflow's `bizid` is the line's `did` here, not the application number, so the other
 * vehicles of the application are not named in the request.
 */
export const withdrawLine = ({ did, processInstanceId }: AssetLine) =>
  workflow.withdraw(did, processInstanceId)

/**
 * The endpoint takes the process id in an array, even for one line, but `bizid` as a single value.
 */
export const deleteLine = ({ did, processInstanceId }: AssetLine) =>
  post('/api/buyOrHandle/del', { bizid: did, processInstanceId: [processInstanceId] }, { success: code200 })
