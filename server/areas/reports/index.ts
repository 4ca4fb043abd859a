import type { Area } from '../../core/platform.ts'
import { serveCostSums } from './costSums.ts'
import { serveDriverReports } from './drivers.ts'
import { serveProvision } from './provision.ts'
import { serveRatings } from './ratings.ts'
import { serveUsage } from './usage.ts'
import { serveVehicleDays } from './vehicleDays.ts'

/** What leaders look at. It keeps no table: every figure is added up from the records of other areas. */
export const reports: Area = {
  serve: (platform) =>
    [serveCostSums, serveProvision, serveUsage, serveDriverReports, serveVehicleDays, serveRatings].forEach(
      (serve) => serve(platform),
    ),
}
