export const median = (numbers) => numbers.toSorted((a, b) => a - b)[Math.floor(numbers.length / 2)]

/** What an empty screen takes on this machine at this moment; every time is judged by what it takes beyond that. */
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

/** Prints a figure beside the most that it should be; a time also beside that of an empty screen. */
export function figure(what, value, unit, goal, emptys = unit === 'ms' ? empty.opening : 0) {
  const amount = (number) => `${number.toFixed(0).padStart(6)} ${unit}`.padEnd(12)
  const beside = unit === 'ms' ? `empty ${amount(emptys)}` : ''.padEnd(18)
  const verdict = `${beside}goal ${amount(goal ?? 0)}${Math.round(value - emptys) > goal ? 'MISSED' : 'met'}`
  console.log(`  ${what.padEnd(68)}${amount(value)}${goal === undefined ? '' : verdict}`.trimEnd())
}

/** Prints the median and the worst of times by name. */
export function spread(what, times, goal) {
  const [name, worst] = [...times].sort(([, a], [, b]) => b - a)[0]
  figure(`${what}, median of ${times.size}`, median([...times.values()]), 'ms', goal)
  figure(`  the worst: ${name}`, worst, 'ms', goal)
}

/** Prints the times between frames. Where an empty screen has one every 17 ms, three in one are seen as a stutter. */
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

/** The time that it takes from the tap to the home. People need a few seconds to type. */
export async function signIn(page, user) {
  await page.getByPlaceholder('用户名').fill(user)
  await page
    .getByPlaceholder('密码')
    .pressSequentially(process.env.PLATFORM_PASSWORD ?? 'Gwyc@2024', { delay: 400 })
  return (await timeTap(page, page.getByText('立即登录'))).time
}

/** From a tap until another screen has been painted: its route and the time. A tap may be allowed to lead nowhere. */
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
      // A timer set in a frame runs when that frame has been painted.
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
