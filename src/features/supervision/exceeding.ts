/** A vehicle beyond the establishment or beyond the standard. Types and colours are labels, not codes. */
export interface ExceedingVehicle {
  carNo: string
  carModelId: string
  vin: string
}

export interface VehicleBeyondEstablishment extends ExceedingVehicle {
  unitName: string
  platecolor: string
  carStatus: string
  /** "1" if the unit has an approval for this vehicle. */
  overOrgApproval: string
}

export interface VehicleBeyondStandard extends ExceedingVehicle {
  orgName: string
  plateColor: string
  institutionalNature: string
}
