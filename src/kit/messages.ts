import {
  closeToast,
  showConfirmDialog,
  showFailToast,
  showLoadingToast,
  showNotify,
  showSuccessToast,
  showToast,
} from 'vant/es'

/** A short text over the screen; a later one replaces it. */
export function toast(text: string) {
  if (text) showToast(text)
}
toast.done = (text: string) => void showSuccessToast(text)
toast.failed = (text: string, duration = 2000) => void showFailToast({ message: text, duration })
toast.loading = (text = '加载中...') =>
  void showLoadingToast({ message: text, duration: 0, forbidClick: false })
/** Keeps taps off what is being sent, but not for ever: a silent server must not hold the user. */
toast.sending = (text: string) =>
  void showLoadingToast({ message: text, duration: 10_000, forbidClick: true })
toast.close = () => closeToast()

/** The second channel: a line at the top that a toast neither replaces nor closes. */
export function message(text: string, type: 'primary' | 'success' | 'warning' | 'danger' = 'primary') {
  if (text) showNotify({ message: text, type })
}

/** Asks before something is done. Its button is red, unless what follows can be undone. */
export const isConfirmed = (question: string, rank: 'danger' | 'primary' = 'danger') =>
  showConfirmDialog({ message: question, confirmButtonColor: `var(--van-${rank}-color)` }).then(
    () => true,
    () => false,
  )
