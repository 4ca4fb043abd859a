import { enter, expect, open, test } from './fixture'

test('three wrong passwords bring the captcha, and a sign-in ends it', async ({ platform }) => {
  const page = await platform.phone()
  const captcha = page.getByPlaceholder('验证码')
  for (const attempt of ['2', '3', '4']) {
    await expect(captcha).toBeHidden()
    await enter(page, '王芳', 'wrong')
    await expect.poll(() => page.evaluate(() => localStorage.getItem('loginerrorNum'))).toBe(attempt)
  }
  await expect(captcha).toBeVisible()
  await page.reload()
  await enter(page, '王芳')
  await expect(page.getByText('请输入验证码')).toBeVisible()
  await captcha.fill('wrong')
  await page.getByText('立即登录').click()
  await expect.poll(() => page.evaluate(() => localStorage.getItem('loginerrorNum'))).toBe('5')

  const picture = page.getByAltText('验证码')
  const renewed = page.waitForResponse('**/digitalCaptcha')
  await picture.click()
  const [drawn] = Object.values((await (await renewed).json()) as Record<string, string>)
  await expect(picture).toHaveAttribute('src', drawn!)
  const drawing = Buffer.from(drawn!.split(',')[1]!, 'base64').toString()
  await captcha.fill([...drawing.matchAll(/>(\d)</g)].map(([, digit]) => digit).join(''))
  await page.getByText('立即登录').click()
  await page.waitForURL(/#\/indexQE/)
  expect(await page.evaluate(() => localStorage.getItem('loginerrorNum'))).toBeNull()
})

test('a user sees the own data, leaves, and is remembered', async ({ platform }) => {
  const page = await platform.phone()
  await page.getByText('记住用户名').click()
  await enter(page, '王芳')
  await page.waitForURL(/#\/indexQE/)
  await open(page, 'mine')
  await page.getByText('用户设置').click()
  await expect(page.getByText('王芳').first()).toBeVisible()
  await page.locator('.van-nav-bar__left').click()
  await page.getByText('退出登录').click()
  await expect(page.getByPlaceholder('用户名')).toHaveValue('王芳')
  expect(await page.evaluate(() => localStorage.getItem('token'))).toBeNull()
  await page.reload()
  await expect(page.getByPlaceholder('用户名')).toHaveValue('王芳')
})

test('a lost network says what it can', async ({ platform }) => {
  const page = await platform.phone()
  await page.route('**/api/system/**', (route) => route.abort())
  await enter(page, '王芳')
  await expect(page.getByText('用户名或密码不正确')).toBeVisible()
})
