import { firstSettings, settings } from '../dictionaries.ts'
import type { Platform } from '../platform.ts'
import { seedOrganisations } from './organisations.ts'
import { seedVehicles } from './vehicles.ts'

/** Fills an empty platform, each part building on those before it. */
export function seed(platform: Platform) {
  for (const [moduleName, sValue] of Object.entries(firstSettings)) {
    settings(platform).add({ moduleName, sValue, createdon: platform.time(), deleteflag: '0' })
  }
  seedOrganisations(platform)
  seedVehicles(platform)
}
