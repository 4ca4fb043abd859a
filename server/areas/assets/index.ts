/*
 * Builds the area from its route modules: `serve` declares the structured request fields, then
 * lets each module register its routes on the same platform, and `seed` hands over to the seeding
 * function.
 */
import type { Area } from '../../core/platform.ts'
import { serveOlderPasses } from './older/passes.ts'
import { serveOlderPlates } from './older/plates.ts'
import { servePasses } from './passes.ts'
import { servePlates } from './plates.ts'
import { servePurchases } from './purchases.ts'
import { seedApplications } from './seed.ts'
import { serveUnitVehicles } from './unitVehicles.ts'

/** Applications for the purchase, disposal, plates and passes of vehicles. */
export const assets: Area = {
  serve(platform) {
    // One declaration covers both generations of forms: `carlist` belongs to newer pass
    // applications, `CarPassDetailList` to older ones.
    platform.fields({
      purchaseInfo: 'records',
      baseInfo: 'record',
      attachment: 'any',
      carlist: 'records',
      orviCarnoApplydetailList: 'records',
      CarPassDetailList: 'records',
      OtherLeaderIdList: 'list',
      dataJson: 'json',
      approvalInfo: 'jsonList',
      userList: 'jsonList',
      txcard: 'text',
    })
    const all = [
      serveUnitVehicles,
      servePurchases,
      servePlates,
      servePasses,
      serveOlderPasses,
      serveOlderPlates,
    ]
    for (const serve of all) serve(platform)
  },
  seed: seedApplications,
}
