import { routes, told } from '@/shell/navigation'

/** Who may sign in, what they may do, and whose records they see. */
export const usersRoutes = routes({
  userManagementList: () => import('./screens/userManagementList.vue'),
  /** Without an `ID` a new user; `isShow` "2" changes the record, "3" the password. */
  userManagementEdit: told<{ ID?: string; isShow?: '2' | '3' }>(
    () => import('./screens/userManagementEdit.vue'),
  ),
  userRoleList: told<{ ID: string }>(() => import('./screens/userRoleList.vue')),
  userdepartmentChooseList: told<{ ID: string }>(() => import('./screens/userdepartmentChooseList.vue')),
})
