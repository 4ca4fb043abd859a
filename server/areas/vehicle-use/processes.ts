import { status } from './trips.ts'
import { defineProcess, type Line } from '../../core/workflow.ts'

const back: Line = { name: '退回', to: '申请人修改', status: status.returned }
const second: Line[] = [
  { name: '同意', to: ({ isSubmitTo }) => (String(isSubmitTo) === '1' ? '领导审批' : undefined) },
  back,
]

/** How a trip of the normal kind is approved. */
export const normalUse = defineProcess({
  name: '用车申请',
  start: '用车申请',
  first: '一级审批',
  nodes: {
    一级审批: {
      decides: { role: '部门审批人', in: 'department' },
      lines: [{ name: '同意', to: '二级审批' }, back],
    },
    二级审批: { decides: { role: '单位审批人', in: 'unit' }, lines: second },
    领导审批: { decides: { role: '单位领导', in: 'unit' }, lines: [{ name: '同意' }, back] },
    申请人修改: { decides: 'applicant', lines: [{ name: '提交', to: '一级审批' }] },
  },
})

/** Only the other kinds can go back to the first approver: the client opens no returned trip of the normal one. */
export const otherUse = defineProcess({
  ...normalUse,
  name: '其他用车申请',
  nodes: {
    ...normalUse.nodes,
    二级审批: {
      decides: { role: '单位审批人', in: 'unit' },
      lines: [...second, { name: '退回一级审批', to: normalUse.first, status: status.returned }],
    },
  },
})
