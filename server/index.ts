import { dirname, join } from 'node:path'
import express, { type NextFunction, type Request, type Response } from 'express'
import { counts } from './core/counts.ts'
import { endpoints, refuse } from './core/endpoints.ts'
import { FileStore } from './core/fileStore.ts'
import { passwordKey } from './core/passwordKey.ts'
import type { Platform } from './core/platform.ts'
import { Records, type Stored } from './core/records.ts'
import { Refusal } from './core/refusal.ts'
import { tableFile } from './core/tableFile.ts'
import { formatTime } from './core/time.ts'
import { hash, isPassword, users } from './core/users.ts'
import { accounts } from './areas/account/accounts.ts'
import { userOf } from './areas/account/index.ts'
import { areas, tablesVersion } from './areas/index.ts'
import { goingOn, seenUntil } from './goingOn.ts'

export { accounts }

type Seeding = (time: Date, seed: (time: Date) => Stored) => Stored

interface Options {
  /** The platform's clock. The sample data are created for its current time. */
  now?: () => Date
  /** The file that stores the tables. Without it, they are lost on exit. */
  file?: string
  /** Whether sample staff go on making trips; by default only if there is a `file`. */
  goesOn?: boolean
  /** Replaces `seed`. Tests use `sharedSeed`, which caches the sample data. */
  seeding?: Seeding
  /** Address of the client, for the links in printed text messages. */
  home?: string
  /** Receives text messages to phones. By default they are printed. */
  sendMessage?: (mobile: string, text: string) => void
}

const password = process.env.PLATFORM_PASSWORD ?? 'Gwyc@2024'

/** Creates the local platform. Its Express `app` leaves requests for other paths to the next handler. */
export function createPlatform(options: Options = {}) {
  const { now = () => new Date(), file } = options
  const kept = file ? tableFile(file, tablesVersion, () => province(now())) : undefined
  const records = new Records(kept?.tables ?? province(now(), options.seeding), kept?.journal)
  const platform = assemble(records, { ...options, now })
  if (kept || process.env.PLATFORM_PASSWORD) renewPasswords(platform)
  const notice = kept?.notice ? [`  ${kept.notice}`] : []
  return { ...platform, accounts, greeting: [...notice, ...greeting()] }
}

function assemble(
  records: Records,
  {
    now: realTime,
    file,
    goesOn = Boolean(file),
    home = '',
    sendMessage = printMessage(home),
  }: Options & { now: () => Date },
) {
  const app = express().disable('x-powered-by').disable('etag')
  const { now, catchUp } = goingOn(realTime)
  if (goesOn) app.use('/api', (_request, _response, next) => (catchUp(platform), next()))
  const platform: Platform = {
    ...endpoints(app, (token) => userOf(platform, token), records),
    ...counts({ records }),
    records,
    files: new FileStore(file && join(dirname(file), 'files')),
    passwordKey: passwordKey(file && join(dirname(file), 'password-key.pem')),
    password,
    now,
    time: () => formatTime(now()),
    sendMessage: (mobile, text) => records.afterwards(() => sendMessage(mobile, text)),
  }
  for (const area of areas) area.serve(platform)
  app.use(['/api', '/pel', /^\/.*\.aspx$/i], (request, response) => {
    refuse(response, new Refusal(`没有这个接口：${request.method} ${request.originalUrl}`, 404))
  })
  app.use((error: { status?: number }, _: Request, response: Response, next: NextFunction) => {
    if (response.headersSent) return next(error)
    refuse(response, error.status ? new Refusal('请求不正确', error.status) : error)
  })
  return { app, ...platform }
}

/** Applies a changed `PLATFORM_PASSWORD` to stored accounts, except those with a password of their own. */
function renewPasswords(platform: Platform) {
  const outdated = users(platform).rows.filter(
    (user) => user.password && !user.hasOwnPassword && !isPassword(user, password),
  )
  const renewed = hash(password)
  for (const { userId } of outdated) users(platform).change(userId, { password: renewed })
}

let latest: { minute: number; tables: Stored } | undefined

/** Returns the sample data for this minute. Platforms that start in the same minute share them. */
function province(time: Date, seeding: Seeding = seed) {
  const minute = new Date(time).setSeconds(0, 0)
  if (latest?.minute !== minute) latest = { minute, tables: seeding(new Date(minute), seed) }
  return latest.tables
}

export function seed(time: Date) {
  const clock = { time }
  const records = new Records()
  const platform = assemble(records, { now: () => clock.time })
  for (const area of areas) {
    records.settle(() => area.seed?.(platform, clock))
    clock.time = time
  }
  seenUntil(platform, time.getTime())
  return records.snapshot()
}

const printMessage = (home: string) => (mobile: string, text: string) =>
  console.log(`短信 → ${mobile}：${text.replace('#/', `${home}#/`)}`)

function greeting() {
  return [
    `  可登录的账号（密码都是 ${password}）：`,
    ...accounts.map(
      ({ username, does, unit, menuType }) => `    ${username}  ${does}，${unit}，菜单类型 ${menuType}`,
    ),
  ]
}
