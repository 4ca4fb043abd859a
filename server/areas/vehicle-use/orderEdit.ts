/*
 * Registers four POST endpoints of the older interface, each of which receives its trip through a
 * rights guard keyed by `BizId`. Edit and delete then depend on the trip's current workflow task,
 * while cancelling is left to `cancel`. Reading maps the trip to the older field names.
 */
import dayjs from 'dayjs'
import type { LegacyOrder } from '../../../src/features/vehicle-use/orderEdit.ts'
import * as approvals from '../../core/approvals.ts'
import type { Platform } from '../../core/platform.ts'
import { Refusal } from '../../core/refusal.ts'
import { whoMayChange, whoMaySee } from '../../core/rights.ts'
import { currentTask } from '../../core/workflow.ts'
import { normalUse } from './processes.ts'
import { cancel } from './steps.ts'
import { formOf, sentCarsOf, type Trip, trips, tripStatus } from './trips.ts'

/** Serves the requests of the older interface that read, edit, cancel and delete a trip. */
export function serveOrderEdit(platform: Platform) {
  const { postForm } = platform

  postForm('CarApply/LoadCarApplyForDetail.aspx', whoMaySee(trips, 'BizId'), (_, trip) => asOrder(trip))
  postForm('CarApply/EditApply.aspx', whoMayChange(trips, 'BizId'), ({ body }, trip) => {
    if (!isUndecided(platform, trip)) throw new Refusal(`${standing(trip)}，不能修改`, 409)
    const form = formOf({
      usernum: body.VehiclesCount,
      contactsname: body.UserName,
      contactsmobile: body.UserMobile,
      preusetime: withSeconds(body.PreUseTime),
      prereturntime: withSeconds(body.PreReturnTime),
      startplace: body.StartPlace,
      toplace: body.ToPlace,
      usereason: body.UseReason,
      applymark: body.ApplyMark,
    })
    if (!form.preusetime || !form.prereturntime) throw new Refusal('请填写出发时间和回场时间')
    // Hours with one decimal: 08:00 to 10:30 gives '2.5'. It is stored below only if the trip
    // already has a `useTime`.
    const useTime = dayjs(form.prereturntime).diff(form.preusetime, 'hour', true).toFixed(1)
    approvals.correct(platform, trip, { ...form, ...(trip.useTime && { useTime }) })
  })
  postForm('CarApply/CancelApply.aspx', whoMayChange(trips, 'BizId'), ({ user }, { bizid }) => {
    cancel(platform, user, bizid)
  })
  postForm('CarApply/DeleteApply.aspx', whoMayChange(trips, 'BizId'), ({ user }, trip) => {
    // A cancelled trip may go only if no car was assigned to it; otherwise the trip must still be
    // undecided.
    const isOver = trip.isapproval === tripStatus.cancelled && !sentCarsOf(platform, trip.bizid).length
    if (!isOver && !isUndecided(platform, trip)) throw new Refusal(`${standing(trip)}，不能删除`, 409)
    approvals.discard(platform, user, trip)
  })
}

/**
 * Also says "approved" for a trip at its second approver, because the first has decided by then.
 */
const standing = ({ isapproval }: Trip) =>
  isapproval === tripStatus.cancelled ? '该订单已取消' : '该订单已审批'

/** True while a trip awaits its first approver or its applicant. An edit then bypasses no approval. */
function isUndecided(platform: Platform, { processInstanceId }: Trip) {
  const node = currentTask(platform, processInstanceId)?.node
  // Checking `normalUse` covers `otherUse` too, which shares these two nodes. Without a current
  // task, the lookup finds no node and the result is false.
  return node === normalUse.first || normalUse.nodes[node ?? '']?.decides === 'applicant'
}

/**
 * '2026-01-01 08:00' has 16 characters and gains ':00'; longer values stay unchanged.
 */
const withSeconds = (time = '') => (time.length === 16 ? `${time}:00` : time)

const asOrder = (trip: Trip): LegacyOrder => ({
  BIZID: trip.bizid,
  DeptName: trip.orgName,
  Vehiclescount: trip.usernum ?? '',
  CONTACTPERSON: trip.contactsname,
  CONTACTPERSONP: trip.contactsmobile,
  ActualUsername: trip.username,
  ActualUsermobil: trip.usermobile ?? '',
  PREUSETIME: trip.preusetime.slice(0, 16),
  PRERETURNTIME: trip.prereturntime.slice(0, 16),
  STARTPLACE: trip.startplace,
  TOPLACE: trip.toplace,
  USEREASON: trip.usereason,
  APPLYMARK: trip.applymark ?? '',
})
