import { closeToast, showNotify, showToast, type ToastOptions } from 'vant/es'
import type { Router } from 'vue-router'
import { isConfirmed } from '@/shell/question'
import { noticeableWait } from '@/shell/waiting'

/** Behind the first character of a plate a line would end. */
const withWholePlates = (text: string) =>
  text.replace(/([\u4e00-\u9fa5])(?=[A-Z][A-Z\d]{4,6}(?![A-Z\d]))/g, '$1\u2060')

const readingTime = (text: string) => Math.min(Math.max(text.length * 150, 2000), 5000)

let waiting: ReturnType<typeof setTimeout> | undefined
/** A wait lies over no other screen, nor does a refusal once the user has gone on after reading it. */
let own: { endsWithScreen: boolean; isDue?: () => boolean; since?: number } | undefined

/** A tap right after a refusal has come was meant before. */
const noticedAfter = 1000

export function watchMessages(router: Router) {
  const goOn = () => {
    readUntil = 0
    if (own?.since && Date.now() - own.since > noticedAfter) own.endsWithScreen = true
  }
  for (const touch of ['pointerdown', 'keydown']) document.addEventListener(touch, goOn, true)
  router.afterEach((_to, _from, failure) => {
    if (!failure && own?.endsWithScreen && !own.isDue?.()) toast.close()
  })
}

let isOdd = false

/** How a write has ended is read first, unless the user goes on. */
let readUntil = 0

function show({ duration = 2000, ...options }: ToastOptions) {
  clearTimeout(waiting)
  own = options.type === 'fail' ? { endsWithScreen: false, since: Date.now() } : undefined
  // What is said again while it still stands would otherwise go with the first.
  isOdd = !isOdd
  showToast({
    ...options,
    message: withWholePlates(String(options.message ?? '')),
    duration: duration + Number(isOdd),
  })
}

function afterReading(say: () => void, isDue = () => true) {
  if (!isDue()) return
  clearTimeout(waiting)
  const rest = readUntil - Date.now()
  if (rest > 0) waiting = setTimeout(afterReading, rest, say, isDue)
  else say()
}

/** A short text over the screen; a later one replaces it. What a write has said is read first. */
export function toast(text: string) {
  if (text) afterReading(() => show({ message: text }))
}
/** What a home says without being asked: it waits likewise, and is said, and stands, only while it is due. */
toast.unasked = (text: string, isDue: () => boolean, options: ToastOptions = {}) => {
  if (!text) return
  afterReading(() => {
    show({ type: 'fail', duration: readingTime(text), ...options, message: text })
    own = { endsWithScreen: true, isDue }
  }, isDue)
}
function tell(type: 'success' | 'fail', text: string, duration: number) {
  show({ type, message: text, duration })
  readUntil = Date.now() + duration
}
toast.done = (text: string) => tell('success', text, 2000)
toast.failed = (text: string, duration = readingTime(text)) => tell('fail', text, duration)
/** Shows only when the user has to wait: a quick reply comes without a flicker. */
toast.loading = (text = '加载中...') => {
  clearTimeout(waiting)
  own = { endsWithScreen: true }
  waiting = setTimeout(() => showToast({ type: 'loading', message: text, duration: 0 }), noticeableWait)
}
/** Keeps taps off what is being sent, but not for ever: a silent server must not hold the user. */
toast.sending = (text: string) => {
  show({ type: 'loading', message: text, duration: 10_000, forbidClick: true })
  own = { endsWithScreen: true }
}
toast.close = () => {
  clearTimeout(waiting)
  own = undefined
  closeToast()
}

/** The second channel: a line at the top that a toast neither replaces nor closes. */
export function message(text: string, type: 'primary' | 'success' | 'warning' | 'danger' = 'primary') {
  if (text) showNotify({ message: withWholePlates(text), type })
}

let isUnkeptTold = false
/** What should outlast a restart will not. */
export function tellUnkept() {
  if (!isUnkeptTold) message('手机存储已满或不可用，请勿在办理完成前关闭应用', 'warning')
  isUnkeptTold = true
}

/**
 * Asks before something is done. The plain "确认" is red: such a question guards what cannot be undone, as does one
 * that names both of its buttons, since "取消" would be the answer and its opposite.
 */
export function agrees(message: string, confirmButtonText?: string, cancelButtonText?: string) {
  const confirmButtonColor = confirmButtonText && !cancelButtonText ? undefined : 'var(--red)'
  toast.close()
  return isConfirmed({
    message: withWholePlates(message),
    confirmButtonText,
    confirmButtonColor,
    cancelButtonText,
  })
}
