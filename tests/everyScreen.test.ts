import type { Router } from 'vue-router'
import { expect, open, says, test } from './fixture'

declare global {
  interface Element {
    __vue_app__?: { config: { globalProperties: { $router: Router } } }
  }
}

/** Fixed quarters of the route table, so that they run side by side. */
for (const quarter of [0, 1, 2, 3]) {
  test(`every screen bears to be opened by its address alone, quarter ${quarter + 1}`, async ({
    platform,
  }) => {
    test.setTimeout(180_000)
    const page = await platform.signIn('郑军')
    const faults: string[] = []
    page.on('pageerror', (error) => faults.push(`${page.url().split('#')[1]}: ${error}`))

    const names = await page.evaluate(() => {
      const routes = document.querySelector('#app')!.__vue_app__!.config.globalProperties.$router.getRoutes()
      return routes.map(({ name }) => String(name))
    })
    for (const name of names.filter((_, place) => place % 4 === quarter)) {
      await open(page, name)
      const shown = page.locator('#app :is(h1, h2, button, input, .van-pull-refresh)')
      await expect(shown.first(), name).toBeVisible()
    }
    expect(faults).toEqual([])
  })
}

test('a list of samples comes to its end, and a form of samples counts whole yuan', async ({ platform }) => {
  const page = await platform.signIn('李明')
  await open(page, 'HelloWorld')
  await page.getByText('40 出险记录').click()
  await expect(async () => {
    await page.mouse.wheel(0, 9000)
    await expect(page.getByText('没有更多了')).toBeVisible({ timeout: 500 })
  }).toPass()
  await page.getByRole('button', { name: '添加' }).click()
  await page.getByLabel('人损出险费用').fill('1000')
  await page.getByLabel('车损出险费用').fill('200.5')
  await page.getByText('一键计算').click()
  await says(page, '壹仟贰佰元整')
})
