import type { Choice } from '@/kit/reading/dictionary'
import { useLoaded, withLoadState } from '@/kit/reading/loaded'
import { useScreenEvents } from '@/kit/screen/screen'
import type { Reply } from '@/outside/backend'

/** Loads company names as choices. Retries each time the screen is opened, until the names are loaded. */
export function useNames<Body>(ask: () => Promise<Reply<Body>>, names: (body: Body) => string[]) {
  const choices = useLoaded<Choice[], Body>([], ask, (body) =>
    names(body).map((text) => ({ text, value: text })),
  )
  useScreenEvents({ entered: () => choices.isLoaded || choices.load() })
  return () => withLoadState(choices, choices.value)
}
