import type { Area, Platform } from '../../core/platform.ts'
import { serveLivePositions } from './live.ts'
import { mapService } from './mapService.ts'
import { serveTracks } from './tracks.ts'

/** Where the vehicles are and have been, and the map on which that is shown. */
export const monitoring: Area = { serve }

function serve(platform: Platform) {
  mapService(platform)
  serveLivePositions(platform)
  serveTracks(platform)
}
