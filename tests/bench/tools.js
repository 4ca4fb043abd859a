export const median = (numbers) => numbers.toSorted((a, b) => a - b)[Math.floor(numbers.length / 2)]

/** Prints a figure beside the most that it should be. */
export function figure(what, value, unit, goal) {
  const amount = (number) => `${number.toFixed(0).padStart(6)} ${unit}`.padEnd(12)
  const verdict = goal === undefined ? '' : `goal ${amount(goal)}${value > goal ? 'MISSED' : 'met'}`
  console.log(`  ${what.padEnd(68)}${amount(value)}${verdict}`.trimEnd())
}

/** Prints the median and the worst of times by name. */
export function spread(what, times, goal) {
  const [name, worst] = [...times].sort(([, a], [, b]) => b - a)[0]
  figure(`${what}, median of ${times.size}`, median([...times.values()]), 'ms', goal)
  figure(`  the worst: ${name}`, worst, 'ms', goal)
}

/** Prints the times between frames. A frame lasts 17 ms; three in one are seen as a stutter. */
export function frames(what, gaps) {
  figure(`${what}, median frame`, Math.round(median(gaps)), 'ms', 17)
  figure('  the longest', Math.round(Math.max(...gaps)), 'ms', 50)
}

export async function slowDown(page, isNetworkWeak) {
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  if (!isNetworkWeak) return
  const bytesPerSecond = 400_000 / 8
  await session.send('Network.enable')
  await session.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: 400,
    downloadThroughput: bytesPerSecond,
    uploadThroughput: bytesPerSecond,
  })
}

/** The time that it takes from the tap to the home. People need a few seconds to type. */
export async function signIn(page, user) {
  await page.getByPlaceholder('用户名').fill(user)
  await page
    .getByPlaceholder('密码')
    .pressSequentially(process.env.PLATFORM_PASSWORD ?? 'Gwyc@2024', { delay: 400 })
  return (await timeTap(page, page.getByText('立即登录'))).time
}

/** From a tap until another screen has been painted: its route and the time; nothing when none comes. */
export async function timeTap(page, target) {
  await page.evaluate(() => {
    const router = document.querySelector('#app').__vue_app__.config.globalProperties.$router
    window.painted = new Promise((resolve) => {
      let tapped
      addEventListener('click', () => (tapped = performance.now()), { capture: true, once: true })
      const stop = router.afterEach(({ name }) => {
        stop()
        // A timer set in a frame runs when that frame has been painted.
        requestAnimationFrame(() => setTimeout(() => resolve({ name, time: performance.now() - tapped })))
      })
      const look = setInterval(() => {
        const isAwaited = document.querySelector('.van-toast')?.innerText.includes('即将上线')
        if (tapped && performance.now() - tapped > (isAwaited ? 100 : 8000)) resolve()
      }, 200)
      queueMicrotask(() => window.painted.then(() => clearInterval(look)))
    })
  })
  await target.click()
  return page.evaluate(() => window.painted)
}

/** Waits until the phone has asked for nothing for a while. */
export const quiet = (page, time = 1500) =>
  page.evaluate(
    (time) =>
      new Promise((resolve) => {
        let timer = setTimeout(resolve, time)
        new PerformanceObserver(() => {
          clearTimeout(timer)
          timer = setTimeout(resolve, time)
        }).observe({ type: 'resource' })
      }),
    time,
  )
