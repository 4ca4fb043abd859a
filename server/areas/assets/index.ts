import type { Area } from '../../core/platform.ts'
import { servePasses } from './passes.ts'
import { servePlates } from './plates.ts'
import { servePurchases } from './purchases.ts'
import { seedApplications } from './seed.ts'
import { serveUnitVehicles } from './unitVehicles.ts'

/** A vehicle is bought, plated, given its pass, and one day disposed of. */
export const assets: Area = {
  serve(platform) {
    for (const serve of [serveUnitVehicles, servePurchases, servePlates, servePasses]) serve(platform)
  },
  seed: seedApplications,
}
