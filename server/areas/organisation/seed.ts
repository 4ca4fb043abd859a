/*
 * Creates the sample organisations and their users: a root unit, provincial units and cities below
 * it, offices below the cities, and companies directly below the root. `add` stores an
 * organisation, `below` derives one from its parent, and `staff` fills its roles, first from
 * `accounts` and then with generated people. A parent has to be stored before its children,
 * because they copy its id, area and position.
 */
import { type Organisation, organisations, type OrgType, orgTypes } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import type { Role } from '../../core/roles.ts'
import { Chance } from '../../core/samples/chance.ts'
import { people } from '../../core/samples/people.ts'
import { hash, hasRole, type User, users } from '../../core/users.ts'
import { accounts } from '../account/accounts.ts'

/**
 * `departments` is a comma-separated list. Its order matters, because `addUnit` gives the leading
 * roles to the first department.
 */
type Unit = [name: string, nature: string, departments: string]

const common = '办公室,人事处,机关党委'
const provincial: Unit[] = [
  ['省委办公厅', '1', '综合处,机要处,行政处'],
  ['省人大常委会办公厅', '1', '秘书处,行政处'],
  ['省政府办公厅', '1', '综合处,督查室,行政处'],
  ['省政协办公厅', '1', '秘书处,联络处'],
  ['省纪委监委', '1', `${common},案件管理室`],
  ['省高级人民法院', '1', `${common},执行局`],
  ['省人民检察院', '1', `${common},案件管理办公室`],
  ['省机关事务管理局', '1', `${common},公务用车管理处,资产管理处`],
  ['省财政厅', '1', `${common},预算处,行政政法处,国库处`],
  ['省教育厅', '1', `${common},基础教育处,高等教育处`],
  ['省公安厅', '1', `${common},交通管理局,装备财务处`],
  ['省交通运输厅', '1', `${common},公路处,安全监督处`],
  ['省水利厅', '1', `${common},防汛抗旱处,河湖管理处`],
  ['省农业农村厅', '1', `${common},种植业处,乡村产业处`],
  ['省卫生健康委员会', '1', `${common},医政处,疾病预防控制处`],
  ['省生态环境厅', '1', `${common},水环境处,执法监督局`],
  ['省市场监督管理局', '1', `${common},执法稽查局,食品安全处`],
  ['省应急管理厅', '1', `${common},救援协调处,安全生产处`],
  ['省总工会', '3', `${common},权益保障部`],
  ['省地质调查院', '4', `${common},勘查一队,勘查二队`],
]
/**
 * These names are incomplete. The city's name is put in front, which gives for example 南昌市公安局.
 */
const municipal: Unit[] = [
  ['政府办公室', '1', '综合科,行政科'],
  ['公安局', '1', '办公室,交通警察支队'],
  ['农业农村局', '1', '办公室,执法大队'],
]
const cities: [name: string, areaCode: string, longitude: number, latitude: number][] = [
  ['南昌市', '360100', 115.858, 28.683],
  ['九江市', '360400', 116.002, 29.705],
  ['赣州市', '360700', 114.935, 25.831],
  ['吉安市', '360800', 114.993, 27.113],
  ['上饶市', '361100', 117.943, 28.455],
]
const companies: [type: OrgType, names: string[]][] = [
  [orgTypes.repair, ['顺达汽车修理厂', '红谷汽车维修中心', '捷安汽车服务公司', '南城汽车修配厂']],
  [orgTypes.insurer, ['华信财产保险公司', '安平财产保险公司', '赣江财产保险公司']],
  [orgTypes.leasing, ['安行汽车租赁公司', '畅达汽车租赁公司', '绿洲新能源租赁公司']],
]

export function seedOrganisations(platform: Platform) {
  // Organisations and staff draw from this one object in turn, so an added or removed draw changes
  // the values that later calls receive.
  const chance = new Chance(1)
  const names = accounts.map(({ username }) => username)
  const person = people(chance, 1, names)
  // Hashes the shared password only once, because hashing is slow by design.
  const password = hash(platform.password)
  // Ids follow the order of creation, and the root gets "1". Inserting an organisation early
  // therefore renumbers all later ones.
  let count = 0

  // The values here are defaults for the root. `about` is spread last and can replace each of
  // them.
  const add = (orgName: string, orgType: OrgType, about: Partial<Organisation>) => {
    // Kept in a variable because two fields need it: the real number of staff is this number less
    // at most 9.
    const staff = chance.between(20, 160)
    return organisations(platform).add({
      orgId: String(++count),
      orgName,
      orgType,
      parentId: '0',
      areaCode: '360000',
      institutionalnature: '1',
      institutionallevel: '1',
      unitcarnum: chance.between(6, 14),
      unitpersonnum: staff,
      unitrealpersonnum: staff - chance.between(0, 9),
      gadderess: `${chance.pick(['沿江北大道', '红谷中大道', '省府东路', '人民路'])}${chance.between(1, 900)}号`,
      chargepersonforcar: '',
      chargetelforcar: '',
      chargepersonfordispatch: '',
      chargetelfordispatch: '',
      longitude: 115.858,
      latitude: 28.683,
      ...about,
    })
  }
  // Moves the position slightly, so that an organisation does not lie exactly on its parent: a
  // share of 0.8 adds 0.3 / 12 = 0.025 degrees. Values in `about` win over inherited ones, which
  // is how a city gets its own area and coordinates.
  const below = (
    parent: Organisation,
    orgName: string,
    orgType: OrgType,
    about: Partial<Organisation> = {},
  ) =>
    add(orgName, orgType, {
      parentId: parent.orgId,
      areaCode: parent.areaCode,
      institutionalnature: parent.institutionalnature,
      institutionallevel: parent.institutionallevel,
      longitude: parent.longitude + (chance.share() - 0.5) / 12,
      latitude: parent.latitude + (chance.share() - 0.5) / 12,
      ...about,
    })

  // The user id comes from the current number of users, so it has to be computed before the user
  // is added, and it stays unique only while no user is removed. `about` comes last, so an account
  // replaces the generated name but keeps the generated mobile number. People without an account
  // get no password here.
  const employ = (org: Organisation, unit: Organisation, roles: Role[], about: Partial<User> = {}) => {
    const { name, mobile } = person()
    const userId = String(1000 + users(platform).size)
    const own = { userId, username: name, name, mobile, orgId: org.orgId, unitId: unit.orgId }
    const filled = { email: `gwyc${userId}@example.cn`, remark: '在职' }
    users(platform).add({ ...own, ...filled, roles, menuType: '2', ...about })
  }
  // Finds accounts by the names of the unit and the place, so renaming an organisation above
  // without changing `accounts` leaves its accounts out. Returns all roles that the added users
  // hold.
  const employAccounts = (org: Organisation, unit: Organisation) => {
    const own = accounts.filter((account) => account.unit === unit.orgName && account.place === org.orgName)
    for (const { username, roles, menuType } of own) {
      employ(org, unit, roles, { username, name: username, menuType, password })
    }
    return new Set(own.flatMap(({ roles }) => roles))
  }
  // Adds one person for each role that no account has filled. If an account in a department
  // already holds 用车人, only the other requested roles get a new person.
  const staff = (org: Organisation, unit: Organisation, roles: Role[]) => {
    const filled = employAccounts(org, unit)
    for (const role of roles) if (!filled.has(role)) employ(org, unit, [role])
  }

  const addUnit = (parent: Organisation, [name, institutionalnature, departments]: Unit) => {
    const unit = below(parent, name, orgTypes.unit, { institutionalnature })
    departments.split(',').forEach((department, index) => {
      const leading: Role[] = index === 0 ? ['单位审批人', '单位领导'] : []
      staff(below(unit, department, orgTypes.department), unit, ['部门审批人', '用车人', ...leading])
    })
    staff(below(unit, '车队', orgTypes.fleet), unit, ['车队管理员', '车辆调度员'])
    // Has to come after the fleet's staff, because it looks up the holders of the two fleet roles.
    nameCharge(platform, unit)
  }

  const root = add('全省公务用车单位', orgTypes.unit, {})
  for (const unit of provincial) addUnit(root, unit)
  for (const [name, areaCode, longitude, latitude] of cities) {
    // The level "2" replaces the root's "1" and passes through `below` to the city's offices and
    // their departments.
    const place = { areaCode, longitude, latitude, institutionallevel: '2' }
    const city = below(root, name, orgTypes.unit, place)
    for (const [office, ...rest] of municipal) addUnit(city, [name + office, ...rest])
  }
  // The contacts have their own source, so drawing them does not shift the values of the
  // organisations and staff.
  const contact = people(new Chance(4), 4)
  for (const [type, names] of companies) {
    for (const name of names) {
      const { name: chargepersonforcar, mobile: chargetelforcar } = contact()
      const company = below(root, name, type, { chargepersonforcar, chargetelforcar })
      // A company is its own unit. As no roles are requested, only people with a matching account
      // are employed.
      staff(company, company, [])
    }
  }
}

/** Stores the fleet manager and the dispatcher as contacts of the unit and its parts. */
function nameCharge(platform: Platform, unit: Organisation) {
  // The result is never missing, because `addUnit` has just filled both roles in the fleet. If
  // several people hold a role, the first one found is used.
  const holder = (role: Role) =>
    users(platform)
      .by('unitId', unit.orgId)
      .find((user) => hasRole(user, role))!
  const [manager, dispatcher] = [holder('车队管理员'), holder('车辆调度员')]
  // One level is enough, because departments and the fleet lie directly below their unit.
  for (const { orgId } of [unit, ...organisations(platform).by('parentId', unit.orgId)]) {
    organisations(platform).change(orgId, {
      chargepersonforcar: manager.name,
      chargetelforcar: manager.mobile,
      chargepersonfordispatch: dispatcher.name,
      chargetelfordispatch: dispatcher.mobile,
    })
  }
}
