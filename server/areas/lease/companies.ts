/*
 * Lists, reads and adds leasing companies, and counts the cars they can offer. A company is an
 * organisation of the leasing type, joined by `orgId` to a registration with the data its
 * organisation record lacks. The registration may be missing, so readers fall back to defaults.
 * Lists of companies follow the registered position, whereas `offers` ranks by free cars.
 */
import type { Company, CompanyRecord, CompanyRow, Offer } from '../../../src/features/lease/api.ts'
import { labelOf } from '../../core/dictionaries.ts'
import { type Organisation, organisation, organisations, orgTypes } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { filter, formPage, includes, type Query } from '../../core/queries.ts'
import { defineTable, type WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { everybody, inRole } from '../../core/rights.ts'
import { vehicles } from '../fleet/vehicles.ts'
import { outingOfCar } from '../vehicle-use/outings.ts'
import { requestedTypes } from '../vehicle-use/trips.ts'

export const leasingCompanies = (platform: WithTables) =>
  organisations(platform).by('orgType', orgTypes.leasing)

/** Data of a leasing company that its organisation record lacks. */
interface Registration {
  orgId: string
  /** Unified social credit code (统一社会信用代码). */
  code: string
  /** Position in lists of companies. */
  sort: number
  createdon: string
}
export const registrations = defineTable<Registration>('leasingRegistrations', 'orgId')

const inOrder = (platform: WithTables) => {
  // A company without a registration gets place 0, ahead of those with a positive position.
  // Companies with equal places keep their order, as the sort is stable.
  const place = ({ orgId }: Organisation) => registrations(platform).find(orgId)?.sort ?? 0
  return leasingCompanies(platform).sort((one, other) => place(one) - place(other))
}

/** Serves the requests of the older interface that list, read and add leasing companies. */
export function serveCompanyRecords(platform: Platform) {
  const { postForm } = platform

  // Despite its path, this request returns leasing companies, with the parent organisation's name
  // as `GroupName`.
  postForm('InsurceManager/QueryInsuranceApplyList.aspx', everybody, ({ body }) => {
    const rows = inOrder(platform).map((org): CompanyRow => ({
      Bizid: org.orgId,
      companyname: org.orgName,
      GroupName: organisation(platform, org.parentId).orgName,
      ApplicantName: org.chargepersonforcar,
      ApplicantPhone: org.chargetelforcar,
      companyaddress: org.gadderess,
      CreateDate: registrations(platform).find(org.orgId)?.createdon ?? '',
    }))
    const found = filter(rows, body, {
      GroupName: ({ GroupName }, text) => includes(GroupName, text),
      companyname: ({ companyname }, text) => includes(companyname, text),
    })
    return formPage(found, body)
  })
  postForm('InsurceManager/QueryInsuranceApplyByID.aspx', everybody, ({ body }): CompanyRecord => {
    // Searches leasing companies only, so the id of another kind of organisation gives a 404 as
    // well.
    const org = leasingCompanies(platform).find(({ orgId }) => orgId === body.bizid)
    if (!org) throw new Refusal('租赁公司不存在', 404)
    // The defaults let a company without a registration be read, with empty code and position.
    const { code = '', sort = '' } = registrations(platform).find(org.orgId) ?? {}
    return {
      companyname: org.orgName,
      code,
      ApplicantName: org.chargepersonforcar,
      ApplicantPhone: org.chargetelforcar,
      sort: String(sort),
      companyaddress: org.gadderess,
    }
  })
  postForm('LeaseManager/AddCompany.aspx', inRole('单位管理员', '省级管理员'), ({ body }) => {
    const orgName = body.companyname?.trim()
    if (!orgName) throw new Refusal('请填写公司名称')
    const all = leasingCompanies(platform)
    // Compares the trimmed name exactly, and only with other leasing companies.
    if (all.some((org) => org.orgName === orgName)) throw new Refusal('该租赁公司已存在')
    // The first leasing company serves as a template for fields that the form lacks, such as the
    // type and the parent. The fields after the spread must stay there to override it. The id
    // follows the table's size: 40 organisations give '41'.
    const { orgId } = organisations(platform).add({
      ...all[0],
      orgId: String(organisations(platform).size + 1),
      orgName,
      chargepersonforcar: body.ApplicantName,
      chargetelforcar: body.ApplicantPhone,
      gadderess: body.companyaddress,
    })
    const { code } = body
    // A blank, zero or non-numeric position falls back to the place after the existing companies,
    // such as 4 when there are three.
    const sort = Number(body.sort) || all.length + 1
    registrations(platform).add({ orgId, code, sort, createdon: platform.time() })
  })
}

export const findCompanies = (platform: WithTables, name = '') =>
  inOrder(platform)
    .filter(({ orgName }) => includes(orgName, name.trim()))
    .map(({ orgId, orgName, parentId }): Company => ({
      id: orgId,
      orgId,
      parentId,
      parentName: organisation(platform, parentId).orgName,
      companyName: orgName,
    }))

/** Counts each company's cars of the requested types. Companies with the most free cars come first. */
export function offers(platform: Platform, { carModelId, startTime: from, endTime: to }: Query) {
  // An empty list means that no type was requested, and then cars of all types count.
  const asked = requestedTypes({ carmodel: carModelId }).map(({ type }) => type)
  const all = leasingCompanies(platform).map(({ orgId, orgName }): Offer => {
    const cars = vehicles(platform)
      .by('orgId', orgId)
      .filter(({ tCarModelId }) => !asked.length || asked.includes(tCarModelId))
    // Sorting before the set is built gives a fixed order of labels: types 3, 1, 3 become 1, 3.
    const types = new Set(cars.map(({ tCarModelId }) => tCarModelId).sort())
    // A car is free if it has no outing in the period. The period applies only if both its ends
    // are given; otherwise `outingOfCar` is asked without one.
    return {
      orgId,
      companyName: orgName,
      carModel: [...types].map((type) => labelOf('vehicleTypes', type)).join('、'),
      totalRecordNum: cars.length,
      freeRecordNum: cars.filter(
        ({ carId }) => !outingOfCar(platform, carId, from && to ? { from, to } : undefined),
      ).length,
    }
  })
  // Drops companies without a matching car, but keeps those whose matching cars are all taken.
  return all
    .filter(({ totalRecordNum }) => totalRecordNum)
    .sort((one, other) => other.freeRecordNum - one.freeRecordNum)
}
