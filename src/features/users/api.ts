import { formPage } from '@/kit/reading/pagedList'
import { type Code, mapBody, postForm } from '@/outside/backend'

export interface UserRow {
  USER_ID: Code
  USERPHONE: string
  /** Names of the roles. */
  USER_ROLE: string
  GROUPName: string
  EMAIL: string
  REALNAME: string
}

export interface UserRecord {
  USER_NAME: string
  REALNAME: string
  GROUPName: string
  GROUPID: string
  EMAIL: string
  USERPHONE: string
  USER_DESC: string
}

interface UserFilter {
  /** Part of the department's name. */
  CombGroup: string
  UserName: string
  /** Id of a role. */
  GroupId: string
  /** Code of a department type. */
  GroupType: string
}

export function listUsers(filter: Partial<UserFilter>, page: number, size: number) {
  const { UserName = '', CombGroup = '' } = filter
  const trimmed = { ...filter, UserName: UserName.trim(), CombGroup: CombGroup.trim() }
  return formPage<UserRow>('UserManage/QueryUserList.aspx', trimmed, page, size)
}

export const fetchRoles = () =>
  mapBody(
    postForm<{ dataList?: { DicValue: Code; DicName: string }[] }>('UserManage/QueryRoleList.aspx', {}),
    ({ dataList = [] }) =>
      dataList.map(({ DicValue, DicName }) => ({ text: DicName, value: String(DicValue) })),
  )

export const fetchDepartmentTypes = () =>
  mapBody(
    postForm<{ dataList?: { DICTVALUE: Code; DESCRIPTION: string }[] }>(
      'GroupManage/getDepartmenttype.aspx',
      {
        PageIndex: 0,
        PageSize: 50,
      },
    ),
    ({ dataList = [] }) =>
      dataList.map(({ DICTVALUE, DESCRIPTION }) => ({ text: DESCRIPTION, value: String(DICTVALUE) })),
  )

export const readUser = (UserID: string) => postForm<UserRecord>('UserManage/GetOneUserByID.aspx', { UserID })

const fieldsOf = ({ USER_NAME, REALNAME, GROUPID, EMAIL, USERPHONE, USER_DESC }: UserRecord) => ({
  UserName: USER_NAME,
  RealName: REALNAME,
  CombGroup: GROUPID,
  Email: EMAIL,
  Phone: USERPHONE,
  Mark: USER_DESC,
})

export const addUser = (user: UserRecord, UserPass: string) =>
  postForm('UserManage/AddUser.aspx', { ...fieldsOf(user), UserPass })

export const changeUser = (UserID: string, user: UserRecord) =>
  postForm('UserManage/UpdateUser.aspx', { UserID, ...fieldsOf(user) })

export const changePassword = (UserID: string, UserPass: string) =>
  postForm('UserManage/UpdateUserPass.aspx', { UserID, OldPass: 'true', UserPass })

export const deleteUser = (UserID: Code) => postForm('UserManage/DeleteUser.aspx', { UserID, CmbDuty: '' })

/** A role. `checked` is true if the user has this role. */
export interface UserRole {
  id: Code
  name: string
  checked: boolean
}

export const readRoles = (userId: string) =>
  mapBody(
    postForm<{ dataList?: UserRole[] }>('UserManage/CheckUserRole.aspx', { userId }),
    ({ dataList = [] }) => dataList,
  )

export const setRoles = (UserID: string, ids: string[]) =>
  postForm('UserManage/SetUserRole.aspx', { UserID, RoleIDS: ids.join('|') })

/** An organisation. `checked` is true if the user may see its records. */
export interface DataPlace extends UserRole {
  pId: Code
  root: boolean
}

export const readDataPlaces = (userId: string) =>
  mapBody(
    postForm<{ dataList?: DataPlace[] }>('UserManage/CheckUserGroup.aspx', { userId }),
    ({ dataList = [] }) => dataList,
  )

export const setDataPlaces = (UserID: string, ids: string[]) =>
  postForm('UserManage/SetUserGroup.aspx', { UserID, groupIDS: ids.join('|') })
