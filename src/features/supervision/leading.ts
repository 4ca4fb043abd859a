import { type Code, isSame } from '@/outside/backend'
import { persistent } from '@/outside/storage'

const provincial = ['省级管理员', '业务处理人员']

/** Whoever led a check or took a complaint changes it, or the province; the others read it. */
export function leads(unit: Code, name?: string) {
  const [unitName, roles] = [persistent.read('unitName'), persistent.read('userrole')]
  return (
    provincial.some((role) => roles.includes(role)) ||
    ['unitId', 'groupid'].some((key) => isSame(persistent.read(key), unit)) ||
    // Departments may bear their unit's name first.
    Boolean(unitName && name?.startsWith(unitName))
  )
}
