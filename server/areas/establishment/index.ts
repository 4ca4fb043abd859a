import type { Area } from '../../core/platform.ts'
import { serveAdjustments } from './adjustments.ts'
import { serveConsulting } from './consulting.ts'
import { serveOverstandard } from './purchases.ts'
import { serveReports } from './reports.ts'
import { seedAdjustments, seedPurchases } from './seed.ts'

/** The number of vehicles that a unit may have, and their use; also purchases beyond the standard. */
export const establishment: Area = {
  serve(platform) {
    platform.fields({
      carTable: 'records',
      establishmentCount: 'count',
      line: 'any',
      IDS: 'list',
      approveItem: 'record',
      checkOptionsOne: 'records',
      newOPINION: 'text',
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
