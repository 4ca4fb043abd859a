import type { Area } from '../../core/platform.ts'
import { analysis } from './analysis.ts'
import { serveMaintenances } from './applications.ts'
import { reminders } from './reminders.ts'
import { seedMaintenance } from './seed.ts'
import { settlement } from './settlement.ts'

/** Repairs and services from the application to the rating, what they cost, and what falls due. */
export const maintenance: Area = {
  serve: (platform) => [serveMaintenances, settlement, analysis, reminders].forEach((part) => part(platform)),
  seed: seedMaintenance,
}
