import type { Area } from '../../core/platform.ts'
import { serveAdjustments } from './adjustments.ts'
import { serveConsulting } from './consulting.ts'
import { seedAdjustments } from './seed.ts'

/** How many vehicles a unit may have, which ones, and for what. */
export const establishment: Area = {
  serve(platform) {
    serveAdjustments(platform)
    serveConsulting(platform)
  },
  seed: seedAdjustments,
}
