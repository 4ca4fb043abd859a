import type { Area } from '../../core/platform.ts'
import { costSums } from './costSums.ts'
import { driverReports } from './drivers.ts'
import { provision } from './provision.ts'
import { serviceRatings } from './ratings.ts'
import { usage } from './usage.ts'
import { vehicleDays } from './vehicleDays.ts'

/** What leaders look at. It keeps no table: every figure is added up from the records of other areas. */
export const reports: Area = {
  serve: (platform) =>
    [costSums, provision, usage, driverReports, vehicleDays, serviceRatings].forEach((serve) =>
      serve(platform),
    ),
}
