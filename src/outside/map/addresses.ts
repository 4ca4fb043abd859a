import { address, type Query } from '../address'
import { fetchSettings, settings } from '../settings'
import type { Position } from './positions'

/** The map service is another server: it gets its key, never the login's token. */
async function ask<Result>(operation: string, query: Query) {
  if (!window.settings && !(await fetchSettings())) return undefined
  try {
    const response = await fetch(address(settings.mapService + operation, { ...query, key: settings.mapKey }))
    const { status, result } = (await response.json()) as { status: string; result?: Result }
    return status === 'complete' ? result : undefined
  } catch {
    return undefined
  }
}

/** The street address within 1000 m of a position; nothing when there is none or the service fails. */
export const addressAt = async (position: Position) =>
  (await ask<{ formattedAddress: string }>('address', { location: position.join(), radius: 1000 }))
    ?.formattedAddress
