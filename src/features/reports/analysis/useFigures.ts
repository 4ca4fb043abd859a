import { type MaybeRefOrGetter, toRef, toValue, watch } from 'vue'
import { useLoaded } from '@/kit/reading/loaded'
import type { Reply } from '@/outside/backend'

/** Reloads the figures when `choice` changes, and clears the old ones, which belong to another choice. */
export function useFigures<Body>(
  choice: MaybeRefOrGetter<string>,
  ask: (choice: string) => Promise<Reply<Body>>,
) {
  const figures = useLoaded<Body | undefined, Body>(undefined, () => ask(toValue(choice)))
  watch(toRef(choice), () => {
    figures.clear()
    void figures.load()
  })
  return figures
}
