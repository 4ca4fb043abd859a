import { address, type Query } from '../address'
import { fetchSettings, settings } from '../settings'
import type { Position } from './positions'

/** Uses `fetch`, because the functions of `backend.ts` would send the user's token to the map service. */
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

/** A street address within 1000 m of the position; `undefined` if there is none or the request fails. */
export const addressAt = async (position: Position) =>
  (await ask<{ formattedAddress: string }>('address', { location: position.join(), radius: 1000 }))
    ?.formattedAddress
