import { persistent, temporary } from '@/outside/storage'
import type { CurrentUser } from './api'

/** The login keys, from which every screen knows its user. */
export function loginKeys(user: CurrentUser) {
  const keys = {
    username: user.username,
    userId: user.userId,
    groupid: user.orgId,
    groupname: user.orgName,
    mobile: user.mobile,
    name: user.name,
    parentId: user.parentId,
    unitName: user.unitName,
    unitId: user.unitId,
    userrole: user.roleNames,
    menuType: user.setting?.menutype || '2',
    leaseduser: user.setting?.leaseduser,
  }
  return Object.entries(keys).map(([key, value]) => [key, String(value ?? '')] as const)
}

/** What the pel service has told of its user. */
const pelKeys = ['userInfo', 'loginusername', 'logingroupname', 'loginrealname']

export function keepUser(user: CurrentUser) {
  // Nobody asks in the name of whoever was here before.
  if (String(user.userId) !== persistent.read('userId')) temporary.remove(...pelKeys)
  loginKeys(user).forEach((key) => persistent.write(...key))
}

export const isLeaseUser = () => persistent.read('leaseduser') === '1'

/** The accounts that have signed in on this phone, the first one first. */
export const savedAccounts = () => JSON.parse(persistent.read('userManage') || '[]') as { account: string }[]

export function saveAccount(account: string) {
  const accounts = savedAccounts()
  if (accounts.some((saved) => saved.account === account)) return
  persistent.write('userManage', JSON.stringify([...accounts, { account }]))
}
