import axios, { AxiosError } from 'axios'
import type { ToastOptions } from 'vant/es'
import { session } from '@/outside/session'
import { fetchSettings, settings } from '@/outside/settings'
import { persistent, temporary } from '@/outside/storage'
import { currentVisit, isHome, router } from './navigation'

type Globals = Record<string, unknown>

/** Returns the defaults, overridden by the start page's globals that begin with "$", such as `$baseUrl`. */
function takeGlobals<Values extends Globals>(defaults: Values) {
  const globals = (typeof window === 'undefined' ? {} : window) as unknown as Globals
  const taken: Globals = { ...defaults }
  for (const name of Object.keys(globals).filter((name) => name.startsWith('$'))) {
    if (globals[name]) taken[name.slice(1)] = globals[name]
    delete globals[name]
  }
  return taken as Values
}

const { baseUrl, env } = takeGlobals({ baseUrl: '', env: 'production' })
console.info(env)

/** Shows a message once the user has read the previous one, unless `isDue` returns false by then. */
type Report = (text: string, isDue: () => boolean, options?: ToastOptions) => void
let report: Report = () => {}
export const reportBy = (kit: Report) => void (report = kit)

/** The `currentVisit()` of the last menu request. Its errors are shown only on that screen and on homes. */
let askedIn = NaN
const isDue = () => askedIn === currentVisit() || isHome(router.currentRoute.value.name)

/** Client for the menu request only, with its own error messages. Screens use `outside/backend.ts`. */
export const http = axios.create({ timeout: 30_000 })

http.interceptors.request.use(async (request) => {
  askedIn = currentVisit()
  if (!window.settings && !(await fetchSettings())) throw new AxiosError('Network Error')
  request.baseURL = baseUrl || `${settings.backend}/`
  request.headers.set('Authorization', persistent.read('token'))
  return request
})

http.interceptors.response.use((response) => {
  if (!response.config.url?.includes('refreshToken')) {
    temporary.write('lastHttpRequestTime', String(Date.now()))
  }
  return response
}, reportFailure)

function reportFailure(error: AxiosError<{ message?: string }>) {
  const status = error.response?.status
  if (status === 401 && router.currentRoute.value.name !== 'enter') {
    session.end(String(error.config?.headers.get('Authorization') ?? ''))
  } else if (status === 403) {
    const message = error.response?.data?.message
    if (message) report(message, isDue, { type: 'text', duration: 3000 })
  } else if (status) {
    throw error
  } else {
    report(networkFailure(error.message), isDue)
  }
}

function networkFailure(message: string) {
  if (message === 'Network Error') return '网络连接错误，请检查网络环境！'
  if (message?.includes('timeout')) return '网络连接超时，请重试！'
  return message || '知识盲区的错误，联系程序员小哥哥吧！'
}
