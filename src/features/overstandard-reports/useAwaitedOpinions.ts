import { useLoaded } from '@/kit/loaded'
import { useEntry } from '@/kit/screen'
import { readAwaitedOpinions } from './api'
import type { FoundReport } from './records'

/** What waits for the opinion of the user as a leader, as it is whenever the screen is entered. */
export function useAwaitedOpinions() {
  const awaited = useLoaded<FoundReport[]>([], readAwaitedOpinions)
  useEntry({ entered: awaited.load })
  return awaited
}
