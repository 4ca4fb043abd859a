import type { Area, Platform } from '../../core/platform.ts'
import { serveLivePositions } from './live.ts'
import { mapService } from './mapService.ts'
import { serveTracks } from './tracks.ts'

/** Positions and tracks of the vehicles, and the map that shows them. */
export const monitoring: Area = { serve }

function serve(platform: Platform) {
  mapService(platform)
  serveLivePositions(platform)
  serveTracks(platform)
}
