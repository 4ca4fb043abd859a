import dayjs from 'dayjs'
import { type Fault, refuse } from '@/kit/asking/faults'
import { constant } from '@/kit/constant'
import type { Decision } from '@/kit/sending/approval'
import { isApproving } from '@/kit/sending/task'
import { persistent } from '@/outside/storage'
import { mileageFault } from './application'
import { type Maintenance, type MaintenanceForm, maintenanceStatus } from './records'

/** The first thing without which a repair is neither decided nor sent again. */
export function maintenanceFault(
  form: MaintenanceForm,
  opinion: string,
  isResubmission: boolean,
): Fault | undefined {
  const { curmileage, driverphone, wrongdesc, repairbegin, repairend } = form
  const asked = isResubmission ? '重新提交理由' : '审批意见'
  const texts = {
    仪表盘里程: curmileage,
    联系人手机号: driverphone,
    故障描述: wrongdesc,
    [asked]: opinion,
  }
  const [label] = Object.entries(texts).find(([, text]) => !String(text ?? '').trim()) ?? []
  if (label) return [`请输入${label}！`, label]
  if (!isResubmission) return undefined
  if (!repairbegin) return ['开始时间不能为空！', '开始送修时间']
  if (!repairend) return ['结束时间不能为空！', '结束送修时间']
}

/** What a line of the task writes into the record; sending it again empties the former decision. */
export function outcome({ line, opinion }: Decision<Maintenance>): Partial<Maintenance> {
  const isDecision = line.name !== '提交'
  return {
    status: !isDecision
      ? maintenanceStatus.filed
      : isApproving(line)
        ? maintenanceStatus.awaitsBudget
        : maintenanceStatus.returned,
    captainname: isDecision ? persistent.read('name') : '',
    secondApprovalopinions: isDecision ? persistent.read('mobile') : '',
    captainconfirmdate: isDecision ? dayjs().format('YYYY-MM-DD HH:mm:ss') : '',
    firstApprovalopinions: isDecision ? opinion : '',
  }
}

/** Looked at while it is typed; the field may be cleared for a new number. */
export function checkedMileage(text: string) {
  const fault = text && mileageFault(text)
  if (fault) refuse(fault, '仪表盘里程')
  return fault ? '' : text
}

export const driverMobileFault = (text: string) =>
  constant.mobileReg.test(text) ? undefined : '请输入正确的手机号！'
