import { type VehicleCard, withTime } from '@/features/organisation/vehicleCard'
import { toTheSecond } from '@/kit/asking/period'
import type { Code } from '@/outside/backend'
import { type Insurance, type InsuranceRow, noInsurer } from './records'

export const emptyApplication = {
  orgName: '',
  orgId: '',
  applicantName: '',
  applicantPhone: '',
  carNo: '',
  /** Only once a vehicle has been chosen. */
  carId: undefined as string | undefined,
  plateColor: '',
  carTypestr: '',
  carType: '' as Code,
  brandName: '',
  frameNo: '',
  engineId: '',
  loadNumber: '' as Code,
  registerDate: '',
  ...noInsurer,
  applicantMemo: '',
}
export type Application = typeof emptyApplication

export const vehicleOfCard = (card: VehicleCard): Partial<Application> => ({
  plateColor: card.platecolorStr ?? '',
  carTypestr: card.tcarModelIdStr ?? '',
  carType: card.tCarModelId ?? '',
  brandName: card.comsolidversion ?? '',
  frameNo: card.vin ?? '',
  engineId: card.engineid ?? '',
  loadNumber: card.loadnumber ?? '',
  registerDate: withTime(card.initalldate ?? ''),
})

/** What a rejected application brings into the form. What was typed or chosen before it arrived stays. */
export const resumed = (
  form: Application,
  record: Insurance,
  row: Partial<InsuranceRow>,
): Partial<Application> => ({
  orgName: record.orgname,
  orgId: record.orgid,
  applicantName: record.applicantname,
  applicantPhone: form.applicantPhone || record.applicantphone,
  applicantMemo: form.applicantMemo || (record.applicantremark ?? ''),
  ...(!form.insuranceCompanyName && {
    insuranceCompanyName: record.insurancecompany ?? '',
    insuranceAddr: record.insurancecompanyaddress ?? '',
    insurancePhone: record.insurancecompanyphone ?? '',
  }),
  ...(!form.carId && {
    carNo: record.carno,
    plateColor: record.platecolor,
    carTypestr: row.carType ?? '',
    carType: record.cartype,
    brandName: record.brandname,
    frameNo: record.carframeno,
    engineId: record.engineid,
    loadNumber: record.loadnumber,
    registerDate: toTheSecond(record.registerdate),
  }),
})
