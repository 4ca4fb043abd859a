/*
 * Describes the disposal of vehicles for the shared application screens, and checks and converts
 * the form's rows for sending. It builds on `lineBusiness` and replaces the members that differ
 * for disposals.
 */
import { type Form, rowFault } from '@/features/applications/form'
import { progress } from '@/features/applications/stages'
import type { Fault } from '@/kit/asking/faults'
import type { Lines } from '@/kit/showing/lines'
import { isSame } from '@/outside/backend'
import { assetLists } from '../lines/api'
import {
  headFault,
  type LineBusiness,
  lineBusiness,
  type OldVehicle,
  oldVehicleFacts,
  oldVehicleFault,
  oldVehicleOf,
} from '../lines/line'
import { fromWhere, type SentAssetLine } from '../lines/records'

/**
 * The default applies only to `undefined`. A caller that has its own value must therefore pass ''
 * when it is missing, as `card` does, or the vehicle's value is shown instead.
 */
export const disposalFacts = (
  vehicle: OldVehicle,
  newEnergy: unknown = vehicle.newEnergyFlagValue,
): Lines => [...oldVehicleFacts(vehicle), ['是否是新能源汽车', newEnergy], ['使用性质', vehicle.vehicleUse]]

export const disposal: LineBusiness = {
  ...lineBusiness,
  screens: {
    waiting: 'carDispositionApprovalDetail',
    all: 'carDispositionApprovalDetail',
    returned: 'carDispositionApprovalEdit',
  },
  lists: assetLists(fromWhere.disposal, () => ({ userName: '' })),
  card: (line) => ({
    lead: [['原车牌号', line.oldcarno]],
    lines: [
      ['申请单位', line.orgName],
      ...disposalFacts(oldVehicleOf(line), line.isnewenergy ?? ''),
      ['车辆所属单位', line.carUnitName],
    ],
  }),
  vehicle: (line) => ({
    lead: [['原车牌号', line.oldcarno]],
    lines: [['车辆所属单位', line.carUnitName], ...disposalFacts(oldVehicleOf(line))],
  }),
  // Returns the label of the next step, or a falsy value if this user has none. At progress "2"
  // the applicant uploads the plan; at "4" a handler confirms it.
  followUp({ endsttaus, applyuser }, { userId, isHandler }) {
    if (isSame(endsttaus, progress.approved)) return isSame(applyuser, userId) && '上传处置方案'
    return isSame(endsttaus, progress.planSent) && isHandler && '确认处置方案'
  },
}

/** A vehicle without a price is valid. */
const priceFault = ({ carPrice }: OldVehicle): Fault | undefined =>
  parseInt(String(carPrice)) <= 0 ? ['请输入正确的拟更新车辆价格！'] : undefined

/**
 * Reports the first fault only: the head, then row by row, with the price last in each row. An
 * empty price parses to NaN and passes, while 0.5 is cut to 0 and refused.
 */
export const disposalFault = (form: Form<OldVehicle>) =>
  headFault(form, '请新增处置车辆！') ??
  rowFault(form, (vehicle) => oldVehicleFault(vehicle) ?? priceFault(vehicle))

export const sentDisposal = ({ carId, carUnitId, did }: OldVehicle): SentAssetLine => ({
  fromWhere: fromWhere.disposal,
  carId,
  carUnitId,
  did,
})
