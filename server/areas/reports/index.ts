import type { Area } from '../../core/platform.ts'
import { serveCostSums } from './costSums.ts'
import { serveDriverReports } from './drivers.ts'
import { serveProvision } from './provision.ts'
import { serveRatings } from './ratings.ts'
import { serveUsage } from './usage.ts'
import { serveVehicleDays } from './vehicleDays.ts'

/** Reports for managers. They are calculated from the records of other areas, so this area has no tables. */
export const reports: Area = {
  serve: (platform) =>
    [serveCostSums, serveProvision, serveUsage, serveDriverReports, serveVehicleDays, serveRatings].forEach(
      (serve) => serve(platform),
    ),
}
