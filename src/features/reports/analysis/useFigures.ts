import { type MaybeRefOrGetter, toRef, toValue, watch } from 'vue'
import { useLoaded } from '@/kit/reading/loaded'
import type { Reply } from '@/outside/backend'

/** Figures that follow a choice. Those of one choice never stand under the name of another. */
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
