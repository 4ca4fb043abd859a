import type { Code } from '@/outside/backend'

/** A traffic violation, recorded against the vehicle with which it was committed. */
export interface Violation {
  id: Code
  carNo: string
  carId: Code
  /** The unit that holds the vehicle. */
  orgId: Code
  orgName: string
  violationTime: string
  violationPlace: string
  violationDescption: string
  /** Written as a code, answered as its text. */
  violationType: string
  driverName: string
  driverMobile: string
}

/** One photo of a violation. */
export interface Photo {
  id: Code
  violationId: Code
  annexName: string
  annexUrl: string
  /** 1 as long as it was not deleted. */
  deleteflag: Code
}
