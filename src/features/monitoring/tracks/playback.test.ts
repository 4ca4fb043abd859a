import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope, shallowRef } from 'vue'
import { usePlayback } from './playback'

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('requestAnimationFrame', (frame: () => void) => setTimeout(frame, 20))
  vi.stubGlobal('cancelAnimationFrame', (frame: number) => clearTimeout(frame))
})

function player(count: number) {
  const points = shallowRef(Array.from({ length: count }))
  const scope = effectScope()
  return { points, scope, playback: scope.run(() => usePlayback(() => points.value))! }
}

test('each speed has its points per second, also where a frame is longer than a period', () => {
  const { playback } = player(10_000)
  playback.slowDown()
  playback.isPlaying = true
  const steps = Array.from({ length: 7 }, () => {
    const before = playback.position
    vi.advanceTimersByTime(3000)
    playback.speedUp()
    return playback.position - before
  })
  expect(steps).toEqual([10, 20, 40, 80, 160, 320, 10])
})

test('the figures tell every step up to four times the speed, then fewer, and the exact one at rest', () => {
  const { playback } = player(10_000)
  playback.isPlaying = true
  const lags = Array.from({ length: 6 }, (_, speed) => {
    if (speed) playback.speedUp()
    const frames = Array.from({ length: 50 }, () => {
      vi.advanceTimersByTime(20)
      return playback.position - playback.toldPosition
    })
    return Math.max(...frames)
  })
  expect(lags).toEqual([0, 0, 0, 1, 3, 7])
  playback.isPlaying = false
  expect(playback.toldPosition).toBe(playback.position)
})

test.each([0, 1, 5])('a track of %i points is played to its end and stops at the tick after', (count) => {
  const { playback } = player(count)
  playback.isPlaying = true
  vi.advanceTimersByTime(playback.count * 300 - 20)
  expect(playback).toMatchObject({ position: count || 1, isPlaying: true })
  vi.advanceTimersByTime(20)
  expect(playback).toMatchObject({ position: count || 1, isPlaying: false })
})

test('a finger holds it, a new track stops it and keeps the speed, and it ends with its screen', () => {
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
