/*
 * Measures how soon a map of 10,000 vehicles can be used and how smoothly it pans, first over the
 * province and then zoomed in by four steps. The vehicles must be in place before the tap on the
 * tab that shows the map. `quiet` comes before each panning, so that loading does not disturb the
 * frames.
 */
import { figure, frames, quiet } from './tools.js'

/** 10,000 vehicles in 200 fleets, half of them around the capital. */
function province() {
  const many = (count, make) => Array.from({ length: count }, (_, index) => make(index))
  // Gives a fraction between -0.5 and 0.5 that is the same in each run. Longitude and latitude use
  // different steps, or the vehicles would lie on a diagonal line.
  const spread = (number, step) => ((number * step) % 1) - 0.5
  const vehicle = (number) => {
    // Odd numbers lie around the capital. Number 1 gets the longitude 115.87 + 0.2549 × 0.3 =
    // 115.946.
    const [longitude, latitude, reach] = number % 2 ? [115.87, 28.68, 0.3] : [115.6, 27.3, 3.5]
    return {
      carId: `car-${number}`,
      carNo: `赣A${10000 + number}`,
      carStatus: 1 + (number % 3),
      longitude: longitude + spread(number, 0.754877666) * reach,
      latitude: latitude + spread(number, 0.569840291) * reach,
    }
  }
  const fleet = (fleet) => ({
    orgId: `fleet-${fleet}`,
    orgName: `第${fleet + 1}车队`,
    carInfoVOList: many(50, (car) => vehicle(fleet * 50 + car)),
  })
  return [{ orgId: 1, orgName: '全省', childOrgList: many(200, fleet) }]
}

/** Returns the milliseconds from the tap on the tab until the first cluster is painted. */
const timeMap = (page) =>
  page.getByRole('tab', { name: '定位' }).evaluate(async (tab) => {
    const start = performance.now()
    tab.click()
    while (!document.querySelector('.cluster')) await new Promise(requestAnimationFrame)
    await new Promise(requestAnimationFrame)
    return performance.now() - start
  })

/** Drags the map in a wide circle. Returns the milliseconds between frames. */
const pan = (page) =>
  page.locator('.ol-viewport').evaluate(async (map) => {
    const touch = (type, frame) => {
      // 188 frames / 30 is about 2π, so the finger ends close to where it started, and it stays
      // within the screen of 360 × 780.
      const place = { clientX: 180 + 150 * Math.sin(frame / 30), clientY: 420 + 200 * Math.cos(frame / 30) }
      const finger = { pointerId: 1, pointerType: 'touch', isPrimary: true, bubbles: true }
      map.dispatchEvent(new PointerEvent(type, { ...place, ...finger }))
    }
    const gaps = []
    touch('pointerdown', 0)
    // The promise resolves to the frame's own timestamp, so the gaps are between frames, not
    // between callbacks.
    let last = await new Promise(requestAnimationFrame)
    for (let frame = 1; frame <= 188; frame++) {
      touch('pointermove', frame)
      const now = await new Promise(requestAnimationFrame)
      gaps.push(now - last)
      last = now
    }
    touch('pointerup', 188)
    return gaps
  })

export default async function ({ phone, answer }) {
  const page = await phone({ user: '郑军' })
  await quiet(page)
  answer('/api/getOrgByCondition', { data: province() })
  figure('A map of 10,000 vehicles is usable after', await timeMap(page), 'ms', 1500)
  await quiet(page)
  frames('Panning over the province', await pan(page))
  for (let level = 0; level < 4; level++) {
    await page.getByRole('button', { name: '放大' }).click()
    await quiet(page)
  }
  frames('Panning among single vehicles', await pan(page))
}
