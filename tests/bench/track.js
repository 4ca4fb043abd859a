/*
 * Measures the drawing of a track of 20,000 points and then the frames while a car is played along
 * it. Both replies must be in place before the screen opens. The three watches build on each
 * other: playing goes on while the speed and then the zoom are raised.
 */
import { figure, frames, quiet } from './tools.js'

/** The track of a week: eight hours a day, one point every ten seconds, in loops around the capital. */
const points = Array.from({ length: 20_000 }, (_, index) => ({
  longitude: 115.87 + 0.3 * Math.sin(index / 700) + 0.02 * Math.sin(index / 23),
  latitude: 28.68 + 0.4 * Math.sin(index / 1130) + 0.02 * Math.cos(index / 31),
  direction: index % 360,
  carno: '赣A12345',
  speed: 40 + (index % 50),
  time: new Date(1.77e12 + index * 10_000).toISOString().slice(0, 19).replace('T', ' '),
  distance: `${(index / 8).toFixed(1)}km`,
}))
/**
 * Takes the points 150, 450, 750 and so on, which makes 67 stops.
 */
const stops = points
  .filter((_, index) => index % 300 === 150)
  .map(({ longitude, latitude }) => ({ i_longitude: longitude, i_latitude: latitude, parkingLastTime: 20 }))

const timeTrack = (page) =>
  page.getByRole('button', { name: '历史轨迹' }).evaluate(async (button) => {
    const start = performance.now()
    button.click()
    while (!document.querySelector('.marker.end')) await new Promise(requestAnimationFrame)
    await new Promise(requestAnimationFrame)
    return performance.now() - start
  })

const watch = (page) =>
  page.evaluate(async () => {
    const times = []
    while (times.length < 200) times.push(await new Promise(requestAnimationFrame))
    // `slice` shifts the index by one, so `times[index]` is the frame before: 0, 16, 33 gives 16,
    // 17.
    return times.slice(1).map((time, index) => time - times[index])
  })

export default async function ({ phone, answer }) {
  const page = await phone({ user: '郑军' })
  // A dispatched event skips Playwright's wait for a visible, steady button, which could take long
  // while the map moves.
  const tap = (name) => page.getByRole('button', { name }).dispatchEvent('click')
  answer('/api/getCarTrailInfo', points)
  answer('/api/getCarParking', stops)
  await page.evaluate(() => void (location.hash = '#/carHistory?carId=1'))
  await quiet(page)
  figure('A track of 20,000 points is drawn after', await timeTrack(page), 'ms', 1500)
  await quiet(page)
  await tap('播放')
  frames('Playing it', await watch(page))
  for (let step = 0; step < 5; step++) await tap('加速')
  frames('At the highest speed', await watch(page))
  for (let level = 0; level < 4; level++) {
    await tap('放大')
    await page.waitForTimeout(500)
  }
  frames('Close by, where the map follows the car', await watch(page))
}
