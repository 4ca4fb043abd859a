/*
 * Bundles the endpoints for repairs and the sample data into one area, so that a platform can
 * serve and seed them together.
 */
import type { Area } from '../../core/platform.ts'
import { serveAnalysis } from './analysis.ts'
import { serveMaintenances } from './applications.ts'
import { serveReminders } from './reminders.ts'
import { seedMaintenance } from './seed.ts'
import { serveSettlements } from './settlement.ts'

/** Repairs and services: application, settlement, rating, cost analysis and reminders. */
export const maintenance: Area = {
  // The parts share nothing here but the platform they register on.
  serve: (platform) =>
    [serveMaintenances, serveSettlements, serveAnalysis, serveReminders].forEach((part) => part(platform)),
  seed: seedMaintenance,
}
