export const median = (numbers) => numbers.toSorted((a, b) => a - b)[Math.floor(numbers.length / 2)]

/** Milliseconds for an empty screen on this machine. `figure` subtracts them before it checks a goal. */
const empty = { opening: 0, frame: 0, longest: 0 }

export async function measureEmpty(page) {
  const [openings, gaps] = await page.evaluate(async () => {
    const router = document.querySelector('#app').__vue_app__.config.globalProperties.$router
    router.addRoute({ path: '/empty', component: { render: () => null } })
    const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
    const [home, openings, gaps] = [router.currentRoute.value.path, [], []]
    while (openings.length < 9) {
      const start = performance.now()
      await router.replace('/empty')
      await painted()
      openings.push(performance.now() - start)
      if (openings.length < 9) await router.replace(home)
      await painted()
    }
    let last = await new Promise(requestAnimationFrame)
    while (gaps.length < 120) {
      const now = await new Promise(requestAnimationFrame)
      gaps.push(now - last)
      last = now
    }
    return [openings, gaps]
  })
  Object.assign(empty, { opening: median(openings), frame: median(gaps), longest: Math.max(...gaps) })
}

/** Prints a value and its upper limit (`goal`). For a time, the limit applies to what exceeds an empty screen. */
export function figure(what, value, unit, goal, emptys = unit === 'ms' ? empty.opening : 0) {
  const amount = (number) => `${number.toFixed(0).padStart(6)} ${unit}`.padEnd(12)
  const beside = unit === 'ms' ? `empty ${amount(emptys)}` : ''.padEnd(18)
  const verdict = `${beside}goal ${amount(goal ?? 0)}${Math.round(value - emptys) > goal ? 'MISSED' : 'met'}`
  console.log(`  ${what.padEnd(68)}${amount(value)}${goal === undefined ? '' : verdict}`.trimEnd())
}

/** Prints the median and the maximum of `times`, a map from names to milliseconds. */
export function spread(what, times, goal) {
  const [name, worst] = [...times].sort(([, a], [, b]) => b - a)[0]
  figure(`${what}, median of ${times.size}`, median([...times.values()]), 'ms', goal)
  figure(`  the worst: ${name}`, worst, 'ms', goal)
}

/** Prints the median and the longest time between frames. Users notice a gap of 50 ms, three frames. */
export function frames(what, gaps) {
  figure(`${what}, median frame`, median(gaps), 'ms', 1, empty.frame)
  figure('  the longest', Math.max(...gaps), 'ms', 33, empty.longest)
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

/** Signs in, typing as slowly as a person. Returns the milliseconds from the tap to the home. */
export async function signIn(page, user) {
  await page.getByPlaceholder('用户名').fill(user)
  await page
    .getByPlaceholder('密码')
    .pressSequentially(process.env.PLATFORM_PASSWORD ?? 'Gwyc@2024', { delay: 400 })
  return (await timeTap(page, page.getByText('立即登录'))).time
}

/** Taps and returns the next screen's route and paint time. With `mayStay`, the tap may open no screen. */
export async function timeTap(page, target, mayStay = false) {
  await page.evaluate((mayStay) => {
    const router = document.querySelector('#app').__vue_app__.config.globalProperties.$router
    let tapped, isLeaving
    const stops = [router.beforeEach(() => void (isLeaving = true))]
    window.painted = new Promise((resolve) => {
      const tap = () => {
        tapped = performance.now()
        if (mayStay) setTimeout(() => isLeaving || resolve(), 100)
      }
      addEventListener('click', tap, { capture: true, once: true })
      // A timer that is set in an animation frame runs after the frame is painted.
      const paint = ({ name }) =>
        requestAnimationFrame(() => setTimeout(() => resolve({ name, time: performance.now() - tapped })))
      stops.push(router.afterEach(paint))
    }).finally(() => stops.forEach((stop) => stop()))
  }, mayStay)
  await target.tap()
  return page.evaluate(() => {
    const giveUp = (_, fail) => setTimeout(() => fail(new Error('The tap leads nowhere')), 30_000)
    return Promise.race([window.painted, new Promise(giveUp)])
  })
}

/** Waits until the page has loaded nothing for `time` milliseconds. */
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
