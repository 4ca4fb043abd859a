import type { Area } from '../../core/platform.ts'
import { seedViolations, violations } from './violations.ts'

/** What goes wrong with the vehicles, and who has looked into it. */
export const supervision: Area = {
  serve: (platform) => [violations].forEach((serve) => serve(platform)),
  seed: (platform) => [seedViolations].forEach((seed) => seed(platform)),
}
