/*
 * Tests the stepping, speeds and stopping of a playback without waiting for real time. Animation
 * frames become fake timers of 20 ms, so advancing the timers runs the frames, and the number of
 * pending timers shows whether a frame is still requested. `player` creates each playback in an
 * effect scope, so that a test can stop the scope and see the frame cancelled.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope, shallowRef } from 'vue'
import { usePlayback } from './playback'

beforeEach(() => {
  vi.useFakeTimers()
  // With 20 ms per frame, a step at the lowest speed takes 300 / 20 = 15 frames.
  vi.stubGlobal('requestAnimationFrame', (frame: () => void) => setTimeout(frame, 20))
  vi.stubGlobal('cancelAnimationFrame', (frame: number) => clearTimeout(frame))
})

function player(count: number) {
  const points = shallowRef(Array.from({ length: count }))
  const scope = effectScope()
  return { points, scope, playback: scope.run(() => usePlayback(() => points.value))! }
}

test('speeding up the playback doubles its speed, or returns to the lowest speed after the highest', () => {
  const { playback } = player(10_000)
  playback.slowDown()
  playback.isPlaying = true
  const steps = Array.from({ length: 7 }, () => {
    const before = playback.position
    vi.advanceTimersByTime(3000)
    playback.speedUp()
    return playback.position - before
  })
  // 3000 ms / 300 ms gives 10 steps. The period halves down to 9.375 ms, and the next call returns
  // to 300 ms.
  expect(steps).toEqual([10, 20, 40, 80, 160, 320, 10])
})

test('the speed and distance shown during playback skip points only at high speed, and are exact when playback stops', () => {
  const { playback } = player(10_000)
  playback.isPlaying = true
  const lags = Array.from({ length: 6 }, (_, speed) => {
    if (speed) playback.speedUp()
    const frames = Array.from({ length: 50 }, () => {
      vi.advanceTimersByTime(20)
      return playback.position - playback.shownPosition
    })
    return Math.max(...frames)
  })
  // At 37.5 ms per step, a lag of 1 stays below the readable 75 ms, but 2 steps reach it. At 9.375
  // ms, 7 steps last 65.6 ms and 8 last 75 ms.
  expect(lags).toEqual([0, 0, 0, 1, 3, 7])
  playback.isPlaying = false
  expect(playback.shownPosition).toBe(playback.position)
})

test.each([0, 1, 5])('playback of a track with %i points stops one step after the last point', (count) => {
  const { playback } = player(count)
  playback.isPlaying = true
  // The last point also lasts a full period: with 5 points, playback arrives there at 1200 ms and
  // stops at 1500 ms.
  vi.advanceTimersByTime(playback.count * 300 - 20)
  expect(playback).toMatchObject({ position: count || 1, isPlaying: true })
  vi.advanceTimersByTime(20)
  expect(playback).toMatchObject({ position: count || 1, isPlaying: false })
})

test('playback pauses while the user drags the slider, and stops when the track changes or the screen closes', () => {
  const { playback, points, scope } = player(100)
  playback.speedUp()
  expect(vi.getTimerCount()).toBe(0)
  playback.isPlaying = true
  vi.advanceTimersByTime(300)
  playback.isHeld = true
  vi.advanceTimersByTime(300)
  expect(playback.position).toBe(3)

  points.value = [1, 2]
  expect(playback).toMatchObject({ position: 1, isPlaying: false, pace: 2 })
  playback.isPlaying = true
  scope.stop()
  expect(vi.getTimerCount()).toBe(0)
})
