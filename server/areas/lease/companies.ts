import type { Company, Offer } from '../../../src/features/lease/api.ts'
import { display } from '../../core/dictionaries.ts'
import { organisation, organisations, orgTypes } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { includes, type Query } from '../../core/queries.ts'
import type { Holder } from '../../core/records.ts'
import { vehicles } from '../fleet/vehicles.ts'
import { outingOfCar, requestedTypes } from '../vehicle-use/trips.ts'

export const leasingCompanies = (platform: Holder) => organisations(platform).by('orgType', orgTypes.leasing)

export const findCompanies = (platform: Holder, name = '') =>
  leasingCompanies(platform)
    .filter(({ orgName }) => includes(orgName, name.trim()))
    .map(({ orgId, orgName, parentId }): Company => ({
      id: orgId,
      orgId,
      parentId,
      parentName: organisation(platform, parentId).orgName,
      companyName: orgName,
    }))

/** Each company's cars of the types asked for, or all of them; those with most to spare come first. */
export function offers(platform: Platform, { carModelId, startTime: from, endTime: to }: Query) {
  const asked = requestedTypes({ carmodel: carModelId }).map(({ type }) => type)
  const all = leasingCompanies(platform).map(({ orgId, orgName }): Offer => {
    const cars = vehicles(platform)
      .by('orgId', orgId)
      .filter(({ tCarModelId }) => !asked.length || asked.includes(tCarModelId))
    const types = new Set(cars.map(({ tCarModelId }) => tCarModelId).sort())
    return {
      orgId,
      companyName: orgName,
      carModel: [...types].map((type) => display('vehicleTypes', type)).join('、'),
      totalRecordNum: cars.length,
      freeRecordNum: cars.filter(
        ({ carId }) => !outingOfCar(platform, carId, from && to ? { from, to } : undefined),
      ).length,
    }
  })
  return all
    .filter(({ totalRecordNum }) => totalRecordNum)
    .sort((one, other) => other.freeRecordNum - one.freeRecordNum)
}
