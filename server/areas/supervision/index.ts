import type { Area } from '../../core/platform.ts'
import { alarms, seedHandlings } from './alarms.ts'
import { seedChecks, supervisionChecks } from './checks.ts'
import { exceedingVehicles } from './exceeding.ts'
import { hotline, seedHotline } from './hotline.ts'
import { seedViolations, serveViolations } from './violations.ts'

/** What goes wrong with the vehicles, and who has looked into it. */
export const supervision: Area = {
  serve: (platform) =>
    [alarms, exceedingVehicles, serveViolations, hotline, supervisionChecks].forEach((serve) =>
      serve(platform),
    ),
  seed: (platform) =>
    [seedHandlings, seedViolations, seedHotline, seedChecks].forEach((seed) => seed(platform)),
}
