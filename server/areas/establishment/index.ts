import type { Area } from '../../core/platform.ts'
import { serveAdjustments } from './adjustments.ts'
import { seedAdjustments } from './seed.ts'

/** How many vehicles a unit may have, which ones, and for what. */
export const establishment: Area = { serve: serveAdjustments, seed: seedAdjustments }
