/*
 * Joins the cost screens into one area. `serve` registers the routes of each kind on the same
 * platform and then those of `serveAttachments`, while seeding and `goOn` go straight to the
 * functions of `seed.ts`.
 */
import type { Area } from '../../core/platform.ts'
import { serveEtcCosts } from './kinds/etc.ts'
import { serveFines } from './kinds/fine.ts'
import { serveInspections } from './kinds/inspection.ts'
import { serveInsuranceCosts } from './kinds/insurance.ts'
import { serveMaintenanceCosts } from './kinds/maintenance.ts'
import { serveOilCosts } from './kinds/oil.ts'
import { serveOtherCosts } from './kinds/other.ts'
import { serveParkingCosts } from './kinds/parking.ts'
import { serveTolls } from './kinds/toll.ts'
import { serveAttachments } from './older.ts'
import { keepPaying, seedCosts } from './seed.ts'

/**
 * A serve function has to be in this list for `costs` to register its routes.
 */
const kinds = [
  serveOilCosts,
  serveEtcCosts,
  serveParkingCosts,
  serveInsuranceCosts,
  serveMaintenanceCosts,
  serveInspections,
  serveOtherCosts,
  serveTolls,
  serveFines,
]

/** The running costs of vehicles, and their traffic fines. */
export const costs: Area = {
  serve(platform) {
    platform.fields({ origin: 'list' })
    for (const serve of [...kinds, serveAttachments]) serve(platform)
  },
  seed: seedCosts,
  goOn: keepPaying,
}
