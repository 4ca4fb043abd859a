import { firstSettings, settings } from '../dictionaries.ts'
import type { Platform } from '../platform.ts'
import { seedNews } from './news.ts'
import { seedOrganisations } from './organisations.ts'
import { seedTrips } from './trips.ts'
import { seedVehicles } from './vehicles.ts'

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
