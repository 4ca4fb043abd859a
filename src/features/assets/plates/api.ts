/*
 * Connects the plate screens to the server: two lists, filing, reply letters and workflow steps.
 * Both lists share one query builder and differ in the operation and the name of the status field.
 * First filing and resubmission share `send`, to which each passes its own head. Later steps
 * address a single vehicle by `applyDetailId`, not the whole application.
 */
import type { List } from '@/features/applications/business'
import { workflowAt } from '@/features/applications/decision'
import { type Form, text200 } from '@/features/applications/form'
import type { UploadResult } from '@/kit/asking/uploads'
import { asPage, type Listed } from '@/kit/reading/pagedList'
import { post, prepare } from '@/outside/backend'
import { dataOrCode } from '@/outside/success'
import type { PlateRow, PlateVehicle } from './records'

const resource = '/api/plateManager'

const list =
  (operation: string, status: 'approveStatus' | 'operationStatus'): List<PlateRow> =>
  (filter, page, pageSize) => {
    // `page` counts from 0, `pageNum` from 1. The computed key puts the same filter value into
    // `approveStatus` for the waiting list and into `operationStatus` for the full one.
    const asked = {
      pageNum: page + 1,
      pageSize,
      applyStartTime: filter.startTime,
      applyEndTime: filter.endTime,
      applyid: filter.number,
      [status]: filter.status,
      brandid: filter.brand,
      carvin: filter.vin,
      groupid: filter.orgId,
    }
    return asPage(
      post<Listed<PlateRow>>(`${resource}/${operation}`, asked, { success: dataOrCode, keepsNulls: true }),
    )
  }
export const plateLists = {
  waiting: list('queryApproval', 'approveStatus'),
  all: list('query', 'operationStatus'),
}

/**
 * The form's fields must come after `head`. In a resubmission, `head` is a whole row with its own
 * `contacttel` and `multifiles`, and the later keys replace these with what the user entered.
 */
const send = (operation: string, head: object, { phone, vehicles, letters }: Form<PlateVehicle>) =>
  post(
    `${resource}/${operation}`,
    { ...head, contacttel: phone, orviCarnoApplydetailList: vehicles, multifiles: letters },
    { success: text200, headers: { 'Content-Type': 'application/json;' } },
  )

export const filePlates = (form: Form<PlateVehicle>) =>
  send(
    'apply',
    {
      groupname: form.orgName,
      groupid: form.orgId,
      contactname: form.contact,
      applyremark: '',
      applyletterfile: '',
    },
    form,
  )

/**
 * The form contains only changed pictures, and no letters unless one was added or removed. The server keeps
 * what is missing.
 */
export const filePlateAgain = (row: PlateRow, form: Form<PlateVehicle>) =>
  send(
    'update',
    { ...row, taskDTO: { processInstanceId: row.taskDTO?.processInstanceId, comment: '' } },
    form,
  )

export const replyLetter = ({ applyDetailId }: PlateRow, { imageName, imageURL }: UploadResult) =>
  prepare(
    'POST',
    `${resource}/uploadReplyLetter`,
    { applyDetailId, replyName: imageName, replyUrl: imageURL },
    'code0',
  )

const workflow = workflowAt(`${resource}/buyOrHandle`)
export const plateCompletion = workflow.completion
/**
 * Withdraws one vehicle of an application, using the process instance of its task.
 */
export const withdrawPlate = ({ applyDetailId, taskDTO }: PlateRow) =>
  workflow.withdraw(applyDetailId, taskDTO?.processInstanceId)
