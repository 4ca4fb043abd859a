import { routes, withQuery } from '@/shell/navigation'

/** User administration: accounts, roles and data permissions. */
export const usersRoutes = routes({
  userManagementList: () => import('./screens/userManagementList.vue'),
  /** Without `ID`, creates a user. `isShow` "2" edits the record of a user, "3" changes the password. */
  userManagementEdit: withQuery<{ ID?: string; isShow?: '2' | '3' }>(
    () => import('./screens/userManagementEdit.vue'),
  ),
  userRoleList: withQuery<{ ID: string }>(() => import('./screens/userRoleList.vue')),
  userdepartmentChooseList: withQuery<{ ID: string }>(() => import('./screens/userdepartmentChooseList.vue')),
})
