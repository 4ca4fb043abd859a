import { areas } from './areas/index.ts'
import type { Clock, Platform } from './core/platform.ts'
import { defineTable } from './core/records.ts'

const betweenRounds = 10 * 60_000

const rounds = defineTable<{ name: 'next'; time: number }>('rounds', 'name')

export const seenUntil = (platform: Platform, time: number) => rounds(platform).add({ name: 'next', time })

/**
 * Keeps the sample data up to date on a platform that runs for weeks. Each request below `/api` calls
 * `catchUp`, which adds records at most every ten minutes. Meanwhile, `now` returns the simulated time of
 * these records.
 */
export function goingOn(realTime: () => Date) {
  let clock: Clock | undefined

  function catchUp(platform: Platform) {
    const time = realTime()
    const round = { unseenSince: rounds(platform).get('next').time, next: time.getTime() + betweenRounds }
    if (time.getTime() < round.unseenSince) return
    seenUntil(platform, round.next)
    try {
      platform.records.settle(() => {
        for (const area of areas) area.goOn?.(platform, (clock = { time }), round)
      })
    } catch (error) {
      // The request that started the round must not fail because of it.
      console.error(error)
    }
    clock = undefined
  }

  return { now: () => clock?.time ?? realTime(), catchUp }
}
