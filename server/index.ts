import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import express, { type NextFunction, type Request, type Response } from 'express'
import { account, userOf } from './areas/account/index.ts'
import { clientSettings } from './areas/account/clientSettings.ts'
import { dictionaryLookups } from './core/dictionaries.ts'
import { endpoints, refuse } from './core/endpoints.ts'
import { fleet } from './areas/fleet/index.ts'
import { files, FileStore } from './core/files.ts'
import { home } from './areas/home/index.ts'
import { menus } from './areas/account/menus.ts'
import { organisationTrees } from './areas/organisation/index.ts'
import { news } from './areas/news/index.ts'
import { passwordKey } from './core/passwordKey.ts'
import type { Platform } from './core/platform.ts'
import { Records, type Stored } from './core/records.ts'
import { Refusal } from './core/refusal.ts'
import { accounts } from './areas/account/accounts.ts'
import { seed } from './seed.ts'
import { written } from './core/time.ts'
import { hash, isPassword, users } from './core/users.ts'
import { vehicleUse } from './areas/vehicle-use/index.ts'
import { workflowCalls } from './core/workflow.ts'

export { accounts }

/** The business areas; each registers its endpoints. */
const areas = [
  clientSettings,
  account,
  menus,
  dictionaryLookups,
  files,
  workflowCalls,
  vehicleUse,
  organisationTrees,
  fleet,
  home,
  news,
]

interface Options {
  /** The platform's clock; its province is made for this time. */
  now?: () => Date
  /** Where the tables survive a restart; without it everything is forgotten. */
  file?: string
  /** Takes the short messages that the real platform would send to a phone. */
  sendMessage?: (mobile: string, text: string) => void
}

const password = process.env.PLATFORM_PASSWORD ?? 'Gwyc@2024'

/** A server that plays the province's backend; `app` passes on every request that is none of its own. */
export function createPlatform(options: Options = {}) {
  const { now = () => new Date(), file } = options
  const stored = file && existsSync(file) ? (JSON.parse(readFileSync(file, 'utf8')) as Stored) : undefined
  const platform = assemble({ ...options, now, stored: { ...province(now()), ...stored } })
  if (stored) renewPasswords(platform)
  return { ...platform, accounts, greeting: greeting() }
}

function assemble({
  now,
  file,
  stored,
  sendMessage = printMessage,
}: Options & { now: () => Date; stored: Stored }) {
  const app = express().disable('x-powered-by').disable('etag')
  const records: Records = new Records(stored, file ? saving(file, () => records.snapshot()) : undefined)
  const platform: Platform = {
    ...endpoints(app, (token) => userOf(platform, token)),
    records,
    files: new FileStore(file && join(dirname(file), 'files')),
    passwordKey: passwordKey(file && join(dirname(file), 'password-key.pem')),
    password,
    now,
    time: () => written(now()),
    sendMessage,
  }
  for (const area of areas) area(platform)
  app.use(['/api', '/pel', /^\/.*\.aspx$/i], (request, response) => {
    refuse(response, new Refusal(`没有这个接口：${request.method} ${request.originalUrl}`, 404))
  })
  app.use((error: { status?: number }, _: Request, response: Response, next: NextFunction) => {
    if (response.headersSent) return next(error)
    refuse(response, error.status ? new Refusal('请求不正确', error.status) : error)
  })
  return { app, ...platform }
}

/** The accounts follow the setting, also when their table was written with another password. */
function renewPasswords(platform: Platform) {
  const holders = users(platform).rows.filter((user) => user.password)
  if (!holders.length || isPassword(holders[0], password)) return
  const renewed = hash(password)
  for (const { userId } of holders) users(platform).change(userId, { password: renewed })
}

const provinces = new Map<string, Stored>()

/** The seeded tables for a time, made once and shared by the platforms that start at it. */
function province(time: Date) {
  const minute = written(time).slice(0, -3)
  let tables = provinces.get(minute)
  if (!tables) {
    const clock = { time }
    const empty = assemble({ now: () => clock.time, stored: {} })
    seed(empty, clock)
    tables = empty.records.snapshot()
    provinces.clear()
    provinces.set(minute, tables)
  }
  return tables
}

/** Writes the tables soon after a change, several changes at once; a crash leaves the file whole. */
function saving(file: string, tables: () => Stored) {
  let waiting: NodeJS.Timeout | undefined
  const write = () => {
    waiting = undefined
    mkdirSync(dirname(file), { recursive: true })
    writeFileSync(`${file}.new`, JSON.stringify(tables()))
    renameSync(`${file}.new`, file)
  }
  return () => void (waiting ??= setTimeout(write, 300))
}

function printMessage(mobile: string, text: string) {
  console.log(`短信 → ${mobile}：${text}`)
}

function greeting() {
  return [
    `  可登录的账号（密码都是 ${password}）：`,
    ...accounts.map(
      ({ username, does, unit, menuType }) => `    ${username}  ${does}，${unit}，菜单类型 ${menuType}`,
    ),
  ]
}
