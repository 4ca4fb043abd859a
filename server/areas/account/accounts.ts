/*
 * Lists the people who can sign in to the local platform, so that the steps of a process can be
 * tried by the right user. Each entry joins a role with a menu type and a place in an
 * organisation. Tests pick users by these names and rely on their roles and units.
 */
import type { Role } from '../../core/roles.ts'

interface Account {
  username: string
  /** Description of the user, printed with the accounts at start-up. */
  does: string
  /**
   * An array, although each account below holds just one role.
   */
  roles: Role[]
  /**
   * Independent of the role: 孙丽 and 周强 are both 车辆调度员, but have the types 1 and 2.
   */
  menuType: '1' | '2'
  /** Name of the unit or company; `place` is the department or fleet in it. */
  unit: string
  place: string
}

/**
 * Named like the field, so that entries can use the shorthand `unit`.
 */
const unit = '省财政厅'
/**
 * Spread into an entry, this sets both `unit` and `place`.
 */
const office = { unit: '省机关事务管理局', place: '公务用车管理处' }

/** The accounts of the local platform. All have the same password. */
export const accounts: Account[] = [
  { username: '李明', does: '用车人（按车型申请）', roles: ['用车人'], menuType: '1', unit, place: '办公室' },
  { username: '王芳', does: '用车人', roles: ['用车人'], menuType: '2', unit, place: '办公室' },
  { username: '张伟', does: '一级审批人', roles: ['部门审批人'], menuType: '1', unit, place: '办公室' },
  { username: '刘洋', does: '二级审批人', roles: ['单位审批人'], menuType: '1', unit, place: '办公室' },
  { username: '陈静', does: '单位领导', roles: ['单位领导'], menuType: '2', unit, place: '办公室' },
  { username: '赵磊', does: '车队管理员', roles: ['车队管理员'], menuType: '1', unit, place: '车队' },
  {
    username: '孙丽',
    does: '车辆调度员（按车型派车）',
    roles: ['车辆调度员'],
    menuType: '1',
    unit,
    place: '车队',
  },
  { username: '周强', does: '车辆调度员', roles: ['车辆调度员'], menuType: '2', unit, place: '车队' },
  {
    username: '钱勇',
    does: '车辆调度员（向其他单位派车）',
    roles: ['车辆调度员'],
    menuType: '2',
    unit: '省教育厅',
    place: '车队',
  },
  { username: '吴敏', does: '单位管理员', roles: ['单位管理员'], menuType: '1', unit, place: '办公室' },
  { username: '郑军', does: '省级管理员', roles: ['省级管理员'], menuType: '2', ...office },
  { username: '冯涛', does: '业务处理人员', roles: ['业务处理人员'], menuType: '2', ...office },
  { username: '高琳', does: '业务审核员', roles: ['业务审核员'], menuType: '1', ...office },
  { username: '许峰', does: '业务审批人', roles: ['业务审批人'], menuType: '2', ...office },
  {
    username: '何婷',
    does: '租赁公司用户',
    roles: ['租赁公司用户'],
    menuType: '2',
    unit: '安行汽车租赁公司',
    place: '安行汽车租赁公司',
  },
]
