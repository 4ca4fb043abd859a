/*
 * Reads units, areas, leaders and vehicles from the pel service and sends the opinions of leaders.
 * Except for the list of leaders, the calls run through `asPelUser` or `pelPage`, which hand over
 * the current user, so screens pass no area code or user id themselves. The three vehicle lists
 * take similar filters but translate them to the differing field names of their endpoints, so
 * their parameter objects are not interchangeable.
 */
import { mapBody, pel } from '@/outside/backend'
import type { ApprovalItem, Leader, ToldLeader } from './approvalItems'
import { otherBrand, type VehicleRecord } from './records'
import type { PelNode } from './tree'
import { asPelUser, pelPage, type PelUser } from './user'
import type { OwnedVehicleFilter, VehicleFilter } from './vehicles'

/** Loads units, or units with their vehicles. `asked` returns the parameters that depend on the user. */
export const readPelTree = (treeType: 'group' | 'car', asked: (user: PelUser) => object) =>
  asPelUser((user) =>
    pel.post<PelNode[]>('getTreeData', { treeType, ...asked(user) }, { success: Array.isArray }),
  )

/** Loads the areas within the user's area. */
export const readSubAreas = () =>
  asPelUser(({ AREACODE }) =>
    mapBody(
      pel.post<{ listData?: { NAME: string; CODE: string }[] }>('getSubAreaList', { areaCode: AREACODE }),
      ({ listData }) => (listData ?? []).map(({ NAME, CODE }) => ({ text: NAME, value: CODE })),
    ),
  )

/**
 * `flatMap` filters and converts in one pass: a leader without a name yields an empty array and
 * disappears. A leader with `NAME` "A" and `user_id` 7 becomes an option with the text "A" and the
 * value { checked: true, label: "A", value: 7 }, which fits `checkOptionsOne` of a decision as it
 * is.
 */
export const readPelLeaders = () =>
  mapBody(pel.post<{ listData?: Leader[] }>('Authorization/getOtherLeaders', {}), ({ listData }) =>
    (listData ?? []).flatMap(({ NAME: text, user_id }) =>
      text ? { text, value: { checked: true, label: text, value: user_id } satisfies ToldLeader } : [],
    ),
  )

/** Creates the function that sends a leader's opinion on an application. */
export const consultationAt = (operation: string) => (item: ApprovalItem, newOPINION: string) =>
  asPelUser(({ user_id, family_name }) =>
    pel.post(operation, { ...item, APPROVALMANNAME: family_name, USERID: user_id, newOPINION }),
  )

/**
 * Here the chosen area goes out as `subArea` without a fallback, next to the user's own
 * `areaCode`. Empty filters are sent as empty strings.
 */
export const listPlates = (filter: VehicleFilter, page: number, size: number) =>
  pelPage<VehicleRecord>(
    'VehicleManagement/getCarNoInfo',
    ({ AREACODE }, { pi, ps }) => ({
      deptName: filter.orgName,
      superGroup: filter.topGroupName,
      subArea: filter.area,
      areaCode: AREACODE,
      VIN: filter.vin,
      carType: filter.vehicleType,
      carNo: filter.carNo,
      POWERTYPE: filter.powerType,
      BRAND: filter.brand,
      CARCOLOR: filter.carColor,
      syxz: filter.category,
      pageNo: pi,
      pageSize: ps,
    }),
    page,
    size,
  )

/** Replaces empty strings by `null`, because this endpoint expects all filters. */
const orNull = (filter: Record<string, string>) =>
  Object.fromEntries(Object.entries(filter).map(([name, value]) => [name, value || null]))

/**
 * The fields taken out by name are those that the endpoint calls differently or that need a
 * conversion; `rest`, including `price`, goes out under its own names. Without a chosen area,
 * `subArea` is the user's area. The brand "其他" is sent as "Other", and an empty `startTime` ends
 * up as a `startDate` of null.
 */
export const listBought = (
  {
    orgName,
    topGroupName,
    area,
    carNo,
    brand,
    startTime,
    endTime,
    ...rest
  }: OwnedVehicleFilter & { price: string },
  page: number,
  size: number,
) =>
  pelPage<VehicleRecord>(
    'VehicleManagement/queryVehicleManagement',
    ({ AREACODE }) => ({
      areaCode: AREACODE,
      ...orNull({
        ...rest,
        groupName: orgName,
        superGroup: topGroupName,
        subArea: area || AREACODE,
        carNO: carNo,
        startDate: startTime,
        endDate: endTime,
        brand: brand === otherBrand ? 'Other' : brand,
      }),
    }),
    page,
    size,
  )

/**
 * In contrast to `listBought`, a chosen area replaces the user's own code in `areaCode`, and there
 * is no `subArea`. Only the two dates become null when empty; the other filters stay empty
 * strings.
 */
export const listDisposedOf = (
  {
    orgName,
    topGroupName,
    area,
    carNo,
    startTime,
    endTime,
    ...rest
  }: OwnedVehicleFilter & { managementType: string },
  page: number,
  size: number,
) =>
  pelPage<VehicleRecord>(
    'VehicleManagement/queryDisposalManagement',
    ({ AREACODE }) => ({
      ...rest,
      groupName: orgName,
      superGroup: topGroupName,
      areaCode: area || AREACODE,
      carNO: carNo,
      startDate: startTime || null,
      endDate: endTime || null,
    }),
    page,
    size,
  )
