/*
 * Reads, changes and cancels a single trip through the older endpoints, one post for each action.
 * A record from `readOrder` uses the upper-case field names, and `changeOrder` translates them
 * into the parameter names of the edit request.
 */
import { postForm } from '@/outside/backend'

/** A trip in the format of the older interface. */
export interface LegacyOrder {
  BIZID: string
  DeptName: string
  Vehiclescount: string
  CONTACTPERSON: string
  CONTACTPERSONP: string
  ActualUsername: string
  ActualUsermobil: string
  PREUSETIME: string
  PRERETURNTIME: string
  STARTPLACE: string
  TOPLACE: string
  USEREASON: string
  APPLYMARK: string
}

/**
 * Leaves out the two fields that `changeOrder` doesn't send.
 */
export type EditedOrder = Omit<LegacyOrder, 'ActualUsername' | 'ActualUsermobil'>

/**
 * Its `BIZID` is empty, so a loaded record has to replace these values before `changeOrder` can
 * name a trip.
 */
export const noOrder: EditedOrder = {
  BIZID: '',
  DeptName: '',
  Vehiclescount: '',
  CONTACTPERSON: '',
  CONTACTPERSONP: '',
  PREUSETIME: '',
  PRERETURNTIME: '',
  STARTPLACE: '',
  TOPLACE: '',
  USEREASON: '',
  APPLYMARK: '',
}

export const readOrder = (BizId: string) =>
  postForm<LegacyOrder>('CarApply/LoadCarApplyForDetail.aspx', { BizId })

/**
 * `UserName` and `UserMobile` carry the contact person, not the `Actual…` user.
 */
export const changeOrder = (order: EditedOrder) =>
  postForm('CarApply/EditApply.aspx', {
    BizId: order.BIZID,
    VehiclesCount: order.Vehiclescount,
    UserName: order.CONTACTPERSON,
    UserMobile: order.CONTACTPERSONP,
    PreUseTime: order.PREUSETIME,
    PreReturnTime: order.PRERETURNTIME,
    StartPlace: order.STARTPLACE,
    ToPlace: order.TOPLACE,
    UseReason: order.USEREASON,
    ApplyMark: order.APPLYMARK,
  })

export const cancelApplication = (BizId: string) => postForm('CarApply/CancelApply.aspx', { BizId })
