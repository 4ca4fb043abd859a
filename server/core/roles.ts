import { groups } from './functions.ts'

interface RoleRights {
  /** The part of the organisation whose records the role may see. */
  sees: 'department' | 'unit' | 'province'
  /**
   * Titles of functions, or of groups for all their functions. The role's main tasks come first, because a new
   * user's home shows the first functions as quick functions.
   */
  functions: string[]
}

const applying = [
  '用车申请',
  '紧急用车申请',
  '用车审批',
  '用车查询',
  '回访评价',
  '已完结申请',
  '其他用车申请',
  '租赁用车申请',
]
const business = ['业务申请', '业务审批', '业务查询', '车辆维保管理', '车辆保险管理']
const reports = ['运营管理', '车辆运营费用分析', '监督检查']
const everything = groups.map(({ title }) => title)

export type Role =
  | '用车人'
  | '部门审批人'
  | '单位审批人'
  | '单位领导'
  | '车队管理员'
  | '车辆调度员'
  | '单位管理员'
  | '省级管理员'
  | '业务处理人员'
  | '业务审核员'
  | '业务审批人'
  | '租赁公司用户'

export const roles: Record<Role, RoleRights> = {
  用车人: { sees: 'department', functions: applying },
  部门审批人: {
    sees: 'department',
    functions: ['用车审批', ...applying, '业务审批', '维保审批', '保险审批'],
  },
  单位审批人: {
    sees: 'unit',
    functions: ['用车审批', '维保审批', '保险审批', ...applying, '业务审批', '业务查询'],
  },
  单位领导: { sees: 'unit', functions: ['用车审批', ...applying, '业务审批', '业务查询', ...reports] },
  车队管理员: {
    sees: 'unit',
    functions: ['车队分派', '车辆分派', '车辆回场', '车辆调度', ...business, '电子围栏', ...reports],
  },
  车辆调度员: {
    sees: 'unit',
    functions: ['车辆分派', '车辆回场', '车辆调度', '社会化租赁', '电子围栏', '智能监管', '运营管理'],
  },
  单位管理员: { sees: 'unit', functions: everything },
  省级管理员: { sees: 'province', functions: everything },
  业务处理人员: { sees: 'province', functions: ['保险审批', '业务审批', ...business, '监督检查'] },
  业务审核员: { sees: 'province', functions: ['业务审批', '业务查询'] },
  业务审批人: { sees: 'province', functions: ['业务审批', '业务查询'] },
  租赁公司用户: { sees: 'unit', functions: ['租赁用车分派', '租赁用车回场', '租赁订单查询', '统计分析报表'] },
}

const functions = new Map(
  Object.entries(roles).map(([role, { functions: held }]) => {
    const own = held.flatMap((named) =>
      groups.flatMap(({ title, functions }) =>
        functions.map(([, name]) => name).filter((name) => named === title || named === name),
      ),
    )
    return [role as Role, new Set(own)]
  }),
)

/** True if one of these roles has the function with this title. */
export const hasPermission = (names: Role[], title: string) =>
  names.some((name) => functions.get(name)!.has(title))

/** Returns the titles of all functions that these roles have. */
export const functionsOf = (names: Role[]) => new Set(names.flatMap((name) => [...functions.get(name)!]))
