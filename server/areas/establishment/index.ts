import type { Area } from '../../core/platform.ts'
import { serveAdjustments } from './adjustments.ts'
import { serveConsulting } from './consulting.ts'
import { serveOverstandard } from './purchases.ts'
import { serveReports } from './reports.ts'
import { seedAdjustments, seedPurchases } from './seed.ts'

/** How many vehicles a unit may have, which ones, and for what; and buying more than the standard allows. */
export const establishment: Area = {
  serve(platform) {
    platform.fields({
      ...{ carTable: 'records', establishmentCount: 'count', line: 'any' },
      ...{ IDS: 'list', approveItem: 'record', checkOptionsOne: 'records', newOPINION: 'text' },
    })
    serveAdjustments(platform)
    serveOverstandard(platform)
    serveReports(platform)
    serveConsulting(platform)
  },
  seed(platform, clock) {
    seedAdjustments(platform, clock)
    seedPurchases(platform, clock)
  },
}
