import type { Code } from '@/outside/backend'

/** A traffic violation that was committed with an official vehicle. */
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
  /** A code in requests, but a label in responses. */
  violationType: string
  driverName: string
  driverMobile: string
}

export interface Photo {
  id: Code
  violationId: Code
  annexName: string
  annexUrl: string
  /** 1 unless the photo was deleted. */
  deleteflag: Code
}
