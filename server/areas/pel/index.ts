/*
 * Registers the operations of this service on the platform. Small ones are answered here with the
 * user, the tree or the path of an uploaded file, while vehicles and passes register their own
 * operations at the end of `serve`.
 */
import { store } from '../../core/files.ts'
import type { Area } from '../../core/platform.ts'
import { everybody } from '../../core/rights.ts'
import { servePelPasses } from './passes.ts'
import { seedPasses } from './seed.ts'
import { type Asked, treeOf } from './trees.ts'
import { pelUser } from './users.ts'
import { serveVehicles } from './vehicles.ts'

/** The pel service: a second interface to the same units, users and vehicles. */
export const pelService: Area = {
  serve(platform) {
    platform.fields({ LIST: 'records', CORRCARD: 'text' })
    platform.pel('retrieve_userByID', everybody, ({ user }) => ({ object: pelUser(platform, user) }))
    platform.pel<Asked>('getTreeData', everybody, ({ user, body }) => treeOf(platform, user, body))
    // The path is sent encoded, with each slash as %2F, so it has to be decoded before use as a
    // path.
    platform.pel('util/uploadFile', everybody, (call) => {
      const { path } = store(platform, call)
      return { data: { fileUrl: encodeURIComponent(path) } }
    })
    serveVehicles(platform)
    servePelPasses(platform)
  },
  seed: seedPasses,
}
