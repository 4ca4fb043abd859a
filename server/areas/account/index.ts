/*
 * Signs users in and keeps their sessions. There are three ways to a session: a password, a
 * password with a captcha, and a link from the simulated office system; all end in `signIn`, which
 * hands out a random token. `userOf` later turns this token back into a user. Sessions are in a
 * table of the platform, whereas captchas, reset codes and office links are in maps inside
 * `serve`, which are lost when the process ends.
 */
import { createHash, randomBytes, randomInt } from 'node:crypto'
import type { CurrentUser } from '../../../src/features/account/api.ts'
import { type OpenCall, withCode0 } from '../../core/endpoints.ts'
import type { Area, Platform } from '../../core/platform.ts'
import { defineTable, type WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { everybody } from '../../core/rights.ts'
import { details, hash, isPassword, type User, users } from '../../core/users.ts'
import { htmlPage, serveClientSettings } from './clientSettings.ts'
import { serveMenus } from './menus.ts'

/** The sessions of signed-in users. Only a digest of each token is stored. */
const sessions = defineTable<{ digest: string; userId: string }>('sessions', 'digest')
/**
 * Has no salt, because the digest is the key of the table: the same token must give the same
 * digest at each lookup.
 */
const digest = (token: string) => createHash('sha256').update(token).digest('hex')

/** Lifetime in ms of a login link from the external office system, which sends `officeName` as its source. */
const accessLife = 60_000
const officeName = 'office'

/** Maximum number of attempts for each password-reset code, so that it can't be guessed. */
const codeTries = 5
/**
 * Lifetime in ms of a reset code. A code that is exactly 600,000 ms old still works.
 */
const codeLife = 10 * 60_000
/** Minimum time in ms between two reset codes. The client disables its button for the same time. */
const betweenCodes = 59_000

interface Login {
  username?: string
  password?: string
}

/** Login, menus, password reset, and the settings that the client loads first. */
export const account: Area = { serve }

function serve(platform: Platform) {
  platform.fields({ params: 'any' })
  serveClientSettings(platform)
  serveMenus(platform)

  const captchas = new Map<string, string>()
  const resetCodes = new Map<string, { code: string; time: number; tries: number }>()
  const { get, open } = platform

  open.get('/api/catpcha/digitalCaptcha', () => {
    const key = randomBytes(12).toString('hex')
    // The upper bound is exclusive, so the code has four digits, from 1000 to 9999.
    const code = String(randomInt(1000, 10000))
    captchas.set(key, code)
    // The key is the property name, not a value: 24 hexadecimal digits that lead to the picture.
    // The client sends it back in the header `dapocaptchakey`.
    return { [key]: captchaPicture(code) }
  })

  open.post<Login>('/api/system/loginNoValidate', ({ body }) => login(platform, body))
  open.post<Login>('/api/system/login', (call) => {
    const key = call.headers.dapocaptchakey ?? ''
    const code = captchas.get(key)
    // Removed before the comparison, so that each picture allows one attempt, right or wrong.
    captchas.delete(key)
    // `!code` is needed: with an unknown key and an unreadable header, both sides would be
    // undefined and thus equal.
    if (!code || typedCaptcha(call) !== code) throw new Refusal('验证码不正确')
    return login(platform, call.body)
  })

  // The sample screen `HelloWorld` calls this endpoint of an earlier app and ignores the response.
  open.post('/android/getDataForAndroid.action', () => ({ result: [] }))

  // Login links that were issued but not used yet, by token.
  const accesses = new Map<string, { user: User; until: number }>()
  open.get('/pages/office', () => officePage())
  open.post<Login>('/pages/office', ({ body }) => {
    const user = byName(platform, body.username)
    if (!user || !isPassword(user, String(body.password))) return officePage('用户名或密码不正确')
    const token = randomBytes(24).toString('hex')
    accesses.set(token, { user, until: platform.now().getTime() + accessLife })
    const link = `/#/target?${new URLSearchParams({ token, source: officeName })}`
    return htmlPage('办公系统', `<a href="${link}">公务用车</a>`)
  })
  open.post('/api/system/single', ({ query }) => {
    const access = accesses.get(query.access_token)
    // Removed before the checks, so that a link works once at most, and a failed attempt also uses
    // it up.
    accesses.delete(query.access_token)
    const holds = access && query.source === officeName && platform.now().getTime() <= access.until
    if (!holds) throw new Refusal('登录凭证已失效，请从办公系统重新进入')
    return { token: signIn(platform, access.user) }
  })

  get('/api/system/vornCurrentUserDetails', everybody, ({ user }): CurrentUser => details(platform, user))

  open.post<{ username: string; phonenumber: string }>(
    '/api/getVerificationCode',
    ({ body }) => {
      const user = byName(platform, body.username)
      if (!user || user.mobile !== body.phonenumber) throw new Refusal('用户名与手机号不匹配')
      const time = platform.now().getTime()
      const last = resetCodes.get(user.username)
      // A second request is refused after 58,999 ms and accepted after 59,000 ms.
      if (last && time - last.time < betweenCodes) throw new Refusal('验证码已发送，一分钟后可重新获取')
      const code = String(randomInt(100000, 1000000))
      // Replaces an earlier code, which stops working, and restores the full number of attempts.
      resetCodes.set(user.username, { code, time, tries: codeTries })
      platform.sendMessage(user.mobile, `验证码：${code}`)
    },
    withCode0,
  )
  open.post<{ username: string; verificationcode: string }>(
    '/api/resetUserDetails',
    ({ body }) => {
      const user = byName(platform, body.username)
      const sent = resetCodes.get(body.username)
      // Counts the attempt before the code is compared. `tries` goes from 5 to 0 in five attempts;
      // the sixth is refused even with the right code.
      const holds = sent && sent.tries-- > 0 && platform.now().getTime() - sent.time <= codeLife
      if (!user || !holds || sent.code !== body.verificationcode) throw new Refusal('验证码不正确')
      // A code can reset the password only once.
      resetCodes.delete(body.username)
      // Goes back to the common password of the platform. Without `ownToken`, no session is
      // spared, so the user must sign in again everywhere.
      setPassword(platform, user, { password: hash(platform.password), hasOwnPassword: false })
      platform.sendMessage(user.mobile, `新密码：${platform.password}`)
    },
    withCode0,
  )
}

/** Login page of the simulated office system. Its users are those of the platform. */
const officePage = (fault = '') =>
  htmlPage(
    '办公系统',
    `<form method="post"><p>${fault}</p><p><input name="username" placeholder="用户名"></p>
    <p><input name="password" type="password" placeholder="密码"></p><button>登录</button></form>`,
  )

/**
 * Takes the password as the client encrypted it with the public key from the settings. An unknown
 * name, an undecryptable password and a wrong one give the same message, which doesn't reveal
 * whether the name exists.
 */
function login(platform: Platform, { username, password }: Login) {
  const user = byName(platform, username)
  const typed = platform.passwordKey.decrypt(String(password))
  if (!user || typed === undefined || !isPassword(user, typed)) throw new Refusal('用户名或密码不正确')
  return { token: signIn(platform, user) }
}

/**
 * Adds a session and leaves the user's others open, so that several devices can be signed in. The
 * plain token exists only in the return value.
 */
export function signIn(platform: WithTables, user: User) {
  const token = randomBytes(24).toString('hex')
  sessions(platform).add({ digest: digest(token), userId: user.userId })
  return token
}

/** Stores the password and ends the user's sessions, except the one with `ownToken`. */
export function setPassword(
  platform: WithTables,
  { userId }: User,
  changes: Pick<User, 'password' | 'hasOwnPassword'>,
  ownToken = '',
) {
  users(platform).change(userId, changes)
  for (const session of sessions(platform).by('userId', userId))
    if (session.digest !== digest(ownToken)) sessions(platform).remove(session.digest)
}

/** Returns the user of a session token; refuses invalid tokens. */
export function userOf(platform: WithTables, token = '') {
  const session = sessions(platform).find(digest(token))
  const user = session && users(platform).find(session.userId)
  // A user who has left is refused even if the session still exists.
  if (!user || user.hasLeft) throw new Refusal('身份认证信息已失效，请重新登录。', 401)
  return user
}

/**
 * Skips users without a password, who therefore can neither sign in nor reset one. `username`
 * comes from a request body and may have any type; the strict comparison finds nobody then.
 */
const byName = (platform: WithTables, username: unknown) =>
  users(platform).rows.find((user) => user.password && user.username === username)

function typedCaptcha({ headers }: OpenCall<unknown>) {
  try {
    // `String` accepts the code as a number or as text: `{"code":1234}` and `{"code":"1234"}` both
    // give "1234". Without the header, the result is "undefined", which equals no code.
    return String(JSON.parse(headers.dapocaptcha ?? '{}').code)
  } catch {
    return undefined
  }
}

function captchaPicture(code: string) {
  const digits = [...code].map((digit, index) => {
    // Turns each digit by -18 to 18 degrees around a point near its own middle; the digits start
    // at x = 14, 34, 54 and 74.
    const turn = randomInt(-18, 19)
    return `<text x="${14 + index * 20}" y="34" transform="rotate(${turn} ${18 + index * 20} 28)">${digit}</text>`
  })
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="100" height="50" font-family="Georgia,serif"
    font-size="28" fill="#3b6fb6"><rect width="100" height="50" fill="#eef3fa"/><path
    d="M0 ${randomInt(10, 40)}Q50 ${randomInt(0, 50)} 100 ${randomInt(10, 40)}" stroke="#9db9de" fill="none"/>
    ${digits.join('')}</svg>`
  // A data URL, which an image element can show without another request.
  return `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`
}
