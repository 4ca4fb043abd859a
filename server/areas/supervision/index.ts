/*
 * Joins the routes and sample data of supervision into one area for the platform to start.
 */
import type { Area } from '../../core/platform.ts'
import { seedHandlings, serveAlarms } from './alarms.ts'
import { seedChecks, serveChecks } from './checks.ts'
import { serveExceedingVehicles } from './exceeding.ts'
import { seedHotline, serveHotline } from './hotline.ts'
import { seedViolations, serveViolations } from './violations.ts'

/** Alarms, violations, hotline reports, checks, and vehicles beyond the standard. */
export const supervision: Area = {
  serve: (platform) =>
    [serveAlarms, serveExceedingVehicles, serveViolations, serveHotline, serveChecks].forEach((serve) =>
      serve(platform),
    ),
  // These seeds add no vehicles or trips but build on existing ones, which therefore have to be in
  // place first.
  seed: (platform) =>
    [seedHandlings, seedViolations, seedHotline, seedChecks].forEach((seed) => seed(platform)),
}
