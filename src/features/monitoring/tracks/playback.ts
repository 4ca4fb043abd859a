import { computed, onScopeDispose, reactive, ref, watch } from 'vue'

const slowest = 300
/** Figures that change more often than this are a blur. */
const readable = 75

/**
 * A position from 1 to the number of points, which moves on by one in each period while it is played.
 * Other points start it anew, at the same speed.
 */
export function usePlayback(points: () => readonly unknown[]) {
  const count = computed(() => points().length || 1)
  const position = ref(1)
  const period = ref(slowest)
  const isPlaying = ref(false)
  /** A finger is on the slider. */
  const isHeld = ref(false)
  let frame = 0

  // By frames, not by a timer: the quickest periods are shorter than a frame, and a slow phone keeps the pace.
  function run(last = performance.now(), owed = 0) {
    frame = requestAnimationFrame(() => {
      const now = performance.now()
      // What passed while the app was in the background is not made up for.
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

  /** The position for figures to read: at the three highest speeds it leaves out steps, never when it rests. */
  const toldPosition = computed((told: number = 1) => {
    const lag = (position.value - told) * period.value
    return isPlaying.value && !isHeld.value && lag > 0 && lag < readable ? told : position.value
  })

  return reactive({
    count,
    position,
    toldPosition,
    isPlaying,
    isHeld,
    pace: computed(() => slowest / period.value),
    speedUp: () => void (period.value = period.value > 10 ? period.value / 2 : slowest),
    slowDown: () => void (period.value = Math.min(period.value * 2, slowest)),
  })
}

export type Playback = ReturnType<typeof usePlayback>
