import dayjs from 'dayjs'
import { type Fault, showFieldError } from '@/kit/asking/faults'
import { constant } from '@/kit/constant'
import type { Decision } from '@/kit/deciding/approval'
import { isApproving } from '@/kit/deciding/task'
import { persistent } from '@/outside/storage'
import { mileageFault } from './application'
import { type Maintenance, type MaintenanceForm, maintenanceStatus } from './records'

/** Returns the message for the first empty field that a decision or a resubmission requires. */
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

/** Fields of the record that a decision changes. A resubmission clears the previous decision. */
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

/** Formatter of the mileage field. Clears an invalid number while the user types. */
export function checkedMileage(text: string) {
  const fault = text && mileageFault(text)
  if (fault) showFieldError(fault, '仪表盘里程')
  return fault ? '' : text
}

export const driverMobileFault = (text: string) =>
  constant.mobileReg.test(text) ? undefined : '请输入正确的手机号！'
