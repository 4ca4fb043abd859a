import { type DialogOptions, showConfirmDialog } from 'vant/es'

let last: Promise<unknown> = Promise.resolve()

/** Shows a confirmation dialog. Waits until an open one is closed, because Vant would replace it. */
export function isConfirmed(question: DialogOptions) {
  const ask = () =>
    new Promise<boolean>((answer) => {
      // On a change of screen, Vant closes the dialog without settling its promise.
      const options = { ...question, onClosed: () => answer(false) }
      showConfirmDialog(options).then(
        () => answer(true),
        () => answer(false),
      )
    })
  const answer = last.then(ask)
  last = answer
  return answer
}
