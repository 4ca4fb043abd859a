import type { Area } from '../../core/platform.ts'
import { etc } from './kinds/etc.ts'
import { fine } from './kinds/fine.ts'
import { inspection } from './kinds/inspection.ts'
import { insuranceCosts } from './kinds/insurance.ts'
import { maintenanceCosts } from './kinds/maintenance.ts'
import { oil } from './kinds/oil.ts'
import { other } from './kinds/other.ts'
import { parking } from './kinds/parking.ts'
import { toll } from './kinds/toll.ts'
import { attachments } from './older.ts'
import { keepPaying, seedCosts } from './seed.ts'

const kinds = [oil, etc, parking, insuranceCosts, maintenanceCosts, inspection, other, toll, fine]

/** What the vehicles cost to run, kind by kind. */
export const costs: Area = {
  serve: (platform) => [...kinds, attachments].forEach((serve) => serve(platform)),
  seed: seedCosts,
  goOn: keepPaying,
}
