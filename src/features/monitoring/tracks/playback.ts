import { computed, onScopeDispose, reactive, ref, watch } from 'vue'

const slowest = 300
/** Milliseconds. Numbers that change at shorter intervals are unreadable. */
const readable = 75

/**
 * Playback of a track. `position` is the number of the current point, starting at 1, and increases by one per
 * `period`. A new track resets the position but keeps the speed.
 */
export function usePlayback(points: () => readonly unknown[]) {
  const count = computed(() => points().length || 1)
  const position = ref(1)
  const period = ref(slowest)
  const isPlaying = ref(false)
  /** True while the user drags the slider. */
  const isHeld = ref(false)
  let frame = 0

  // Uses the time between animation frames instead of a timer: the shortest periods are shorter than a frame.
  function run(last = performance.now(), owed = 0) {
    frame = requestAnimationFrame(() => {
      const now = performance.now()
      // Limits the elapsed time, so that the car doesn't jump after the app was in the background.
      const due = isHeld.value ? 0 : owed + Math.min(now - last, slowest)
      const ticks = Math.floor(due / period.value)
      if (ticks && position.value === count.value) return void (isPlaying.value = false)
      position.value = Math.min(position.value + ticks, count.value)
      run(now, due % period.value)
    })
  }

  watch(
    [isPlaying, period],
    () => {
      cancelAnimationFrame(frame)
      if (isPlaying.value) run()
    },
    { flush: 'sync' },
  )
  watch(
    points,
    () => {
      isPlaying.value = false
      position.value = 1
    },
    { flush: 'sync' },
  )
  onScopeDispose(() => cancelAnimationFrame(frame))

  /** Position for the displayed numbers. Skips steps at the three highest speeds to keep them readable. */
  const shownPosition = computed((previous: number = 1) => {
    const lag = (position.value - previous) * period.value
    return isPlaying.value && !isHeld.value && lag > 0 && lag < readable ? previous : position.value
  })

  return reactive({
    count,
    position,
    shownPosition,
    isPlaying,
    isHeld,
    pace: computed(() => slowest / period.value),
    speedUp: () => void (period.value = period.value > 10 ? period.value / 2 : slowest),
    slowDown: () => void (period.value = Math.min(period.value * 2, slowest)),
  })
}

export type Playback = ReturnType<typeof usePlayback>
