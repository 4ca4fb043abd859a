import {
  closeToast,
  showConfirmDialog,
  showFailToast,
  showLoadingToast,
  showNotify,
  showSuccessToast,
  showToast,
} from 'vant/es'

const readingTime = (text: string) => Math.min(Math.max(text.length * 150, 2000), 5000)

/** A short text over the screen; a later one replaces it. */
export function toast(text: string) {
  if (text) showToast(text)
}
toast.done = (text: string) => void showSuccessToast(text)
toast.failed = (text: string, duration = readingTime(text)) => void showFailToast({ message: text, duration })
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

/** Asks before something is done. The plain "确认" is red: such a question guards what cannot be undone. */
export const agrees = (message: string, confirmButtonText?: string) =>
  new Promise<boolean>((answer) => {
    const confirmButtonColor = confirmButtonText ? undefined : 'var(--red)'
    // A change of screen closes a dialog without either button.
    const question = { message, confirmButtonText, confirmButtonColor, onClosed: () => answer(false) }
    closeToast()
    showConfirmDialog(question).then(
      () => answer(true),
      () => answer(false),
    )
  })
