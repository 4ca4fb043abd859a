/*
 * Measures a list of 5,000 rows and a tree of some 20,000 nodes, whose replies `answer` puts in
 * place before a screen asks for them. The list is timed on one phone, which is closed before the
 * trees begin. Each tree is opened on a new phone, and the last one, with the large tree still
 * open, then serves for unfolding, ticking and scrolling, in this order. The tree's timers run
 * inside the page and so leave out the round trips between Playwright and the browser.
 */
import { figure, frames, median, quiet } from './tools.js'

/** Scrolls as fast as a thumb can. Returns the milliseconds between frames. */
async function scroll(page) {
  // The page moves by 160 pixels a frame, at most 38,400 in all. Each step waits for a frame, so
  // slow rendering shows up as a long gap.
  return page.evaluate(async () => {
    const gaps = []
    let last = performance.now()
    for (let frame = 0; frame < 240; frame++) {
      scrollBy(0, 160)
      await new Promise(requestAnimationFrame)
      const now = performance.now()
      gaps.push(now - last)
      last = now
    }
    return gaps
  })
}

async function measureList(page, answer) {
  const data = Array.from({ length: 5000 }, (_, index) => ({
    bizid: `YC${index}`,
    isapproval: '0',
    isapprovalName: '未审批',
    username: '王芳',
    contactsname: '王芳',
    contactsmobile: '13800000000',
    parentOrgName: '省财政厅',
    orgName: '办公室',
    preusetime: '2026-03-18 09:00:00',
    prereturntime: '2026-03-18 12:00:00',
  }))
  answer('/api/useCarApplyList', { data, recordsTotal: 5000 })
  const opened = Date.now()
  await page.evaluate(() => (location.hash = '#/approvalList'))
  // No other index starts with 0, so this text matches the first row alone.
  await page.getByText('YC0').waitFor()
  figure('A list of 5,000 rows is shown after', Date.now() - opened, 'ms', 1000)
  frames('Scrolling through it', await scroll(page))
}

/** Returns a tree of `units` units with `units` fleets each, and `vehicles` vehicles in each fleet. */
function province(units, vehicles) {
  const many = (count, make) => Array.from({ length: count }, (_, index) => make(index))
  const fleet = (unit) => (number) => ({
    orgId: `fleet-${unit}-${number}`,
    orgName: `第${number + 1}车队`,
    orgType: 2,
    carInfoVOList: many(vehicles, (car) => ({
      carId: `${unit}-${number}-${car}`,
      carNo: `赣A${unit}${number}${car}`,
    })),
  })
  const unit = (unit) => ({
    orgId: `unit-${unit}`,
    orgName: `第${unit + 1}单位`,
    orgType: 0,
    childOrgList: many(units, fleet(unit)),
  })
  // The tree has 1 + units + units² × (1 + vehicles) nodes: 405 for `province(4, 24)` and 20,021
  // for `province(20, 49)`.
  return [{ orgId: 1, orgName: '全省', orgType: 0, childOrgList: many(units, unit) }]
}

/** Returns the milliseconds from a click until the tree is painted with a new height. */
const timeTree = (page, selector) =>
  page.evaluate(async (selector) => {
    const height = () => document.querySelector('[role=tree]')?.offsetHeight ?? 0
    const before = height()
    const start = performance.now()
    document.querySelector(selector).click()
    // A height of 0 means that there is no tree, so a tree that vanishes for a moment during a
    // search does not end the wait.
    while (height() === before || !height()) await new Promise(requestAnimationFrame)
    // A callback runs before its frame is painted, so it takes the next frame to know that the
    // change is on the screen.
    await new Promise(requestAnimationFrame)
    return performance.now() - start
  }, selector)

/** Returns the milliseconds for ticking the root. Switches on checkboxes, which this tree normally lacks. */
const timeTick = (page) =>
  page.evaluate(async () => {
    // Walks down Vue's virtual nodes to a component whose prop `ticks` is false. Children can also
    // be text or slots, hence the check for an array.
    const find = (vnode) => {
      if (vnode?.component?.props.ticks === false) return vnode.component
      const below = vnode?.component ? [vnode.component.subTree] : vnode?.children
      return Array.isArray(below) ? below.map(find).find(Boolean) : undefined
    }
    find(document.querySelector('#app')._vnode).props.ticks = true
    const isTicked = () => document.querySelector('[role=checkbox][aria-checked=true]')
    // The checkboxes are there before the clock starts, so only the ticking counts.
    while (!document.querySelector('[role=checkbox]')) await new Promise(requestAnimationFrame)
    const start = performance.now()
    document.querySelector('[role=checkbox]').click()
    while (!isTicked()) await new Promise(requestAnimationFrame)
    await new Promise(requestAnimationFrame)
    return performance.now() - start
  })

/** Opens the vehicle picker from a form on a new phone. Returns the page and the time. */
async function openTree(phone) {
  const page = await phone({ user: '吴敏' })
  await quiet(page)
  await page.evaluate(() => (location.hash = '#/etcCostAdd'))
  await quiet(page)
  return { page, time: await timeTree(page, '[placeholder=请输入车牌号]') }
}

/** Returns the milliseconds for loading and parsing the tree's response without the app. */
const timeReply = (page) =>
  page.evaluate(async () => {
    const start = performance.now()
    const request = new XMLHttpRequest()
    request.open('GET', '/api/getOrgByCondition')
    await new Promise((resolve) => {
      request.onload = () => resolve(JSON.parse(request.responseText))
      request.send()
    })
    return performance.now() - start
  })

async function measureTree(phone, answer) {
  const [small, large, replies] = [[], [], []]
  let page
  // Small and large trees take turns, so that a change in the machine's speed affects both medians
  // alike.
  while (large.length < 7) {
    for (const [times, tree] of [
      [small, province(4, 24)],
      [large, province(20, 49)],
    ]) {
      answer('/api/getOrgByCondition', { data: tree })
      await page?.context().close()
      const opened = await openTree(phone)
      page = opened.page
      times.push(opened.time)
    }
    // The large tree was answered last, so it is its reply that is timed here.
    replies.push(await timeReply(page))
  }
  figure(`A tree of 400 nodes is shown after, median of ${small.length} phones`, median(small), 'ms')
  // With medians of 300 and 900 ms and a reply of 560 ms, 600 - 560 = 40 ms is held against the
  // goal of 50.
  figure(
    '  one of 20,000 takes longer by; empty: its reply alone',
    median(large) - median(small),
    'ms',
    50,
    median(replies),
  )
  // The number of every vehicle starts with this character, so the search matches all 19,600.
  await page.getByRole('searchbox').fill('赣')
  figure('Everything in it is unfolded after', await timeTree(page, '.search [type=submit]'), 'ms', 200)
  figure('Its root is ticked, with all below, after', await timeTick(page), 'ms', 200)
  frames('Scrolling through it', await scroll(page))
}

export default async function ({ phone, answer }) {
  const page = await phone({ user: '王芳' })
  await quiet(page)
  await measureList(page, answer)
  await page.context().close()
  await measureTree(phone, answer)
}
