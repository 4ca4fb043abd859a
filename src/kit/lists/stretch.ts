import { computed, onBeforeUnmount, onMounted, ref, type ShallowRef } from 'vue'

/** Some rows of a long list that follow each other. */
export interface Stretch {
  first: number
  count: number
}

export const cut = ({ first, count }: Stretch, size: number): Stretch[] =>
  Array.from({ length: Math.ceil(count / size) }, (_, index) => ({
    first: first + index * size,
    count: Math.min(size, count - index * size),
  }))

const usualRowHeight = 200

/** Whether a stretch lies within so many pixels of the screen, and the room that it keeps while it is not drawn. */
export function useNearness(
  box: Readonly<ShallowRef<HTMLElement | null>>,
  stretch: Stretch,
  reach: number,
  seen?: (isNear: boolean) => void,
) {
  const isNear = ref(stretch.first === 0)
  const height = ref<number>()
  const watcher = new IntersectionObserver(
    (changes) => {
      const last = changes.pop()
      // A screen that is kept aside has no height; its rows stay as they are.
      if (!last?.boundingClientRect.height) return
      if (isNear.value) height.value = last.boundingClientRect.height
      isNear.value = last.isIntersecting
      seen?.(isNear.value)
    },
    { rootMargin: `${reach}px 0px` },
  )
  onMounted(() => watcher.observe(box.value!))
  onBeforeUnmount(() => watcher.disconnect())
  return { isNear, room: computed(() => ({ height: `${height.value ?? stretch.count * usualRowHeight}px` })) }
}
