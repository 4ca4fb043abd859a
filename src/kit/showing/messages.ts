import { closeToast, showNotify, showToast, type ToastOptions } from 'vant/es'
import type { Router } from 'vue-router'
import { isConfirmed } from '@/shell/question'
import { noticeableWait } from '@/shell/waiting'

/** Prevents a line break after the first character of a licence plate. */
const withWholePlates = (text: string) =>
  text.replace(/([\u4e00-\u9fa5])(?=[A-Z][A-Z\d]{4,6}(?![A-Z\d]))/g, '$1\u2060')

const readingTime = (text: string) => Math.min(Math.max(text.length * 150, 2000), 5000)

let waiting: ReturnType<typeof setTimeout> | undefined
/** The current toast. `endsWithScreen`: a change of screen closes it. `since`: when an error appeared. */
let own: { endsWithScreen: boolean; isDue?: () => boolean; since?: number } | undefined

/** Milliseconds. A later tap means that the user has read the error, so a change of screen closes it. */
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

/** Other toasts wait until this time, so that the user can read the result of a write. A tap resets it. */
let readUntil = 0

function show({ duration = 2000, ...options }: ToastOptions) {
  clearTimeout(waiting)
  own = options.type === 'fail' ? { endsWithScreen: false, since: Date.now() } : undefined
  // Vant restarts a repeated toast's timer only if its duration differs.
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

/** Shows a short message. If the result of a write is still shown, first lets the user read that. */
export function toast(text: string) {
  if (text) afterReading(() => show({ message: text }))
}
/** Shows a message that no user action has caused. It appears and stays only while `isDue` returns true. */
toast.inBackground = (text: string, isDue: () => boolean, options: ToastOptions = {}) => {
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
/** Appears only after a noticeable wait, because it would flicker during a short request. */
toast.loading = (text = '加载中...') => {
  clearTimeout(waiting)
  own = { endsWithScreen: true }
  waiting = setTimeout(() => showToast({ type: 'loading', message: text, duration: 0 }), noticeableWait)
}
/** Blocks taps while data are being sent. Ends after 10 seconds, in case the server doesn't respond. */
toast.sending = (text: string) => {
  show({ type: 'loading', message: text, duration: 10_000, forbidClick: true })
  own = { endsWithScreen: true }
}
toast.close = () => {
  clearTimeout(waiting)
  own = undefined
  closeToast()
}

/** Shows a message at the top of the screen. Toasts neither replace nor close it. */
export function message(text: string, type: 'primary' | 'success' | 'warning' | 'danger' = 'primary') {
  if (text) showNotify({ message: withWholePlates(text), type })
}

let isUnkeptTold = false
/** Warns once that the phone can't store data, so unfinished work would be lost on a restart. */
export function tellUnkept() {
  if (!isUnkeptTold) message('手机存储已满或不可用，请勿在办理完成前关闭应用', 'warning')
  isUnkeptTold = true
}

/**
 * Returns true if the user confirms the question. The confirm button is red, as for actions that can't be
 * undone, unless `confirmButtonText` is the only label given.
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
