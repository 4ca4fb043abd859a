/** A vehicle that its unit holds beyond its establishment or its standard; codes come as their texts. */
export interface ExceedingVehicle {
  carNo: string
  carModelId: string
  vin: string
}

export interface VehicleBeyondEstablishment extends ExceedingVehicle {
  unitName: string
  platecolor: string
  carStatus: string
  /** "1" if the unit may hold it all the same. */
  overOrgApproval: string
}

export interface VehicleBeyondStandard extends ExceedingVehicle {
  orgName: string
  plateColor: string
  institutionalNature: string
}
