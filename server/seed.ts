import { firstSettings, settings } from './core/dictionaries.ts'
import type { Platform } from './core/platform.ts'
import { seedNews } from './areas/news/seed.ts'
import { seedOrganisations } from './areas/organisation/seed.ts'
import { seedTrips } from './areas/vehicle-use/seed.ts'
import { seedVehicles } from './areas/fleet/seed.ts'

/** Fills an empty platform, each part building on those before it. Some set the clock to the times they tell of. */
export function seed(platform: Platform, clock: { time: Date }) {
  for (const [moduleName, sValue] of Object.entries(firstSettings)) {
    settings(platform).add({ moduleName, sValue, createdon: platform.time(), deleteflag: '0' })
  }
  seedOrganisations(platform)
  seedVehicles(platform)
  seedTrips(platform, clock)
  seedNews(platform)
}
