/*
 * Supplies the values of the insurance application form. `emptyApplication` is the blank form and
 * also defines its type. `vehicleOfCard` and `resumed` each return a partial set of values for the
 * caller to merge into the form. `resumed` treats insurer and vehicle as whole groups, so details
 * of two different ones are never mixed.
 */
import { type VehicleCard, withTime } from '@/features/organisation/vehicleCard'
import { formatTime } from '@/kit/asking/period'
import type { Code } from '@/outside/backend'
import { type Insurance, type InsuranceRow, noInsurer } from './records'

/**
 * This object is shared, so a form has to edit a copy.
 */
export const emptyApplication = {
  orgName: '',
  orgId: '',
  applicantName: '',
  applicantPhone: '',
  carNo: '',
  /** Undefined until the user picks a vehicle. */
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
/**
 * A field added above also ends up in the request, because `apply` posts the whole form.
 */
export type Application = typeof emptyApplication

/**
 * Missing values become empty strings, so that merging a second vehicle clears what the first one
 * left. `carId` and `carNo` aren't included; the caller sets them.
 */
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

/** Form values from a rejected application. Keeps what the user entered before it was loaded. */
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
    registerDate: formatTime(record.registerdate),
  }),
})
