import type { PelUser } from '../../../src/features/pel/user.ts'
import { type Organisation, organisation, organisations } from '../../core/organisation.ts'
import type { WithTables } from '../../core/records.ts'
import type { Role } from '../../core/roles.ts'
import type { User } from '../../core/users.ts'

/** Role ids of the pel service. The first role that the user has decides. */
const roleIds: [Role, string][] = [
  ['省级管理员', '5'],
  ['业务处理人员', '19'],
  ['业务审核员', '18'],
  ['业务审批人', '17'],
  ['单位审批人', '12'],
  ['单位领导', '13'],
]
const anybody = '1'

/** The area code of a unit in the pel service: its administrative division code, followed by its id. */
export const unitCode = ({ areaCode, orgId }: Organisation) => areaCode + orgId.padStart(3, '0')
export const unitWithCode = (platform: WithTables, code: unknown) =>
  organisations(platform).find(String(Number(String(code).slice(6))))

export function pelUser(platform: WithTables, user: User): PelUser {
  const unit = organisation(platform, user.unitId)
  return {
    user_id: user.userId,
    name: user.username,
    family_name: user.name,
    mobile: user.mobile,
    GROUPNAME: unit.orgName,
    AREACODE: unitCode(unit),
    role_id: roleIds.find(([role]) => user.roles.includes(role))?.[1] ?? anybody,
  }
}
