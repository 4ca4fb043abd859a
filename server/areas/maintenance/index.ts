import type { Area } from '../../core/platform.ts'
import { serveAnalysis } from './analysis.ts'
import { serveMaintenances } from './applications.ts'
import { serveReminders } from './reminders.ts'
import { seedMaintenance } from './seed.ts'
import { serveSettlements } from './settlement.ts'

/** Repairs and services from the application to the rating, what they cost, and what falls due. */
export const maintenance: Area = {
  serve: (platform) =>
    [serveMaintenances, serveSettlements, serveAnalysis, serveReminders].forEach((part) => part(platform)),
  seed: seedMaintenance,
}
