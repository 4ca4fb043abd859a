import { persistent, temporary } from '@/outside/storage'
import type { CurrentUser } from './api'

/** Returns the user's data by storage key. All screens read the current user from these keys. */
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

/** Storage keys with the user's data from the pel service. */
const pelKeys = ['userInfo', 'loginusername', 'logingroupname', 'loginrealname']

export function keepUser(user: CurrentUser) {
  // Prevents requests to the pel service in the former user's name.
  if (String(user.userId) !== persistent.read('userId')) temporary.remove(...pelKeys)
  loginKeys(user).forEach((key) => persistent.write(...key))
}

export const isLeaseUser = () => persistent.read('leaseduser') === '1'

/** The accounts that have signed in on this phone, oldest first. */
export const savedAccounts = () => JSON.parse(persistent.read('userManage') || '[]') as { account: string }[]

export function saveAccount(account: string) {
  const accounts = savedAccounts()
  if (accounts.some((saved) => saved.account === account)) return
  persistent.write('userManage', JSON.stringify([...accounts, { account }]))
}
