/*
 * Serves what the client needs before login: a script with the installation's settings, and the
 * pages that these settings point to. The handlers are registered on `platform.open`. The HTML
 * helper at the end also builds the pages of the simulated office system.
 */
import type { Settings } from '../../../src/outside/settings.ts'
import { Bytes } from '../../core/endpoints.ts'
import type { Platform } from '../../core/platform.ts'

/**
 * Used in both the settings and the service page, so that the two show the same number.
 */
const hotline = '400-000-1234'

/** The installation's settings for the client. The local platform serves everything at its own address. */
const settings = ({ passwordKey }: Platform): Settings => ({
  backend: '',
  images: '/',
  pelService: '/pel/',
  pelFiles: '/',
  pelRoot: '全省公务用车单位',
  passwordKey: passwordKey.publicKey,
  hotline,
  supportAccount: '800012345',
  owner: '省机关事务管理局',
  supportCompany: '省公务用车信息服务中心',
  privacyPage: '/pages/privacy',
  serviceLinePage: '/pages/serviceLine',
  mapTiles: '/map/appmaptile?lang=zh_cn&size=1&scale=1&style=7&x={x}&y={y}&z={z}',
  mapService: '/map/',
  mapKey: '',
  mapCentre: [115.875, 28.68],
  rideName: '公务出行',
  ridePage: '',
  rideScene: '',
  rideTimestamp: '',
  rideSignature: '',
})

/**
 * The key becomes the path, so `privacy` is served at `/pages/privacy` and must agree with
 * `privacyPage` in the settings.
 */
const pages: Record<string, [title: string, ...paragraphs: string[]]> = {
  privacy: [
    '隐私条款',
    '本平台只为公务用车的申请、审批、派车和监管收集必要的信息：姓名、手机号、所在单位，以及公务车辆的位置。',
    '这些信息只供本单位和公务用车主管部门使用，不提供给其他单位或个人。',
  ],
  serviceLine: ['服务热线', `服务电话：${hotline}`, '服务时间：周一至周日 7*24小时'],
}

export function serveClientSettings(platform: Platform) {
  const { open } = platform
  // The response is a script, not JSON: running it sets `window.settings`.
  open.get('/settings.js', () =>
    text('text/javascript', `window.settings = ${JSON.stringify(settings(platform))}`),
  )
  for (const [name, [title, ...paragraphs]] of Object.entries(pages)) {
    const body = paragraphs.map((paragraph) => `<p>${paragraph}</p>`).join('')
    open.get(`/pages/${name}`, () => htmlPage(title, body))
  }
}

const text = (type: string, content: string) => new Bytes(type, Buffer.from(content))

/**
 * `body` is inserted as markup, so callers can pass paragraphs, a form or a link.
 */
export const htmlPage = (title: string, body: string) => text('text/html', page(title, body))

const page = (title: string, body: string) => `<!doctype html>
<html lang="zh-CN"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${title}</title><style>body{font:16px/1.8 sans-serif;color:#323233;padding:8px 20px}</style>
<h1 style="font-size:20px">${title}</h1>${body}</html>`
