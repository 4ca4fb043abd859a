import type { Code } from '@/outside/backend'
import { status200 } from '@/outside/success'
import { ask } from '../api'
import type { PassHead, PassRecord, PassRow } from './records'

export const filePasses = (head: PassHead) => {
  const CarPassDetailList = head.CarPassDetailList.map((vehicle) => ({ ...vehicle, CarModelName: undefined }))
  return ask('CarPass/AddCarPassApply', { dataJson: JSON.stringify({ ...head, CarPassDetailList }) })
}

export const readPass = (ApplyDetailId?: Code) =>
  ask<{ data: PassRecord }>('CarPass/GetCarPassApplyById', { ApplyDetailId }, status200)

export const correctPass = (row: PassRow) =>
  ask(
    'CarPass/UpdateCarDetail.aspx',
    {
      ApplyDetailId: row.applyDetailId,
      CarId: row.carId,
      CarNo: row.carNo,
      CarOwner: row.carOwner,
      CarUserAndJob: row.carUserAndJob,
      BrandId: row.carBrand,
      CarModelId: row.carModelId,
      Displacement: row.displacement,
    },
    status200,
  )

export const deletePass = ({ applyDetailId }: PassRow) =>
  ask('CarPass/DeleteCarDetailWithSoftDel.aspx', { ApplyDetailId: applyDetailId })

/** Moves a row on from where the user has seen it. */
export const movePass = (
  step: 'Revoke' | 'Approve' | 'Comfirm',
  { applyDetailId, flowStatus, operationStatus }: PassRow,
  decision: { IsAgreed?: string; Applyopinion?: string } = {},
) =>
  ask(`CarPass/CarPassApply${step}.aspx`, {
    ApplyDetailId: applyDetailId,
    FlowStatus: flowStatus,
    OperationStatus: operationStatus,
    ...decision,
  })
