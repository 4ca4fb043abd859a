import { type DialogOptions, showConfirmDialog } from 'vant/es'

let last: Promise<unknown> = Promise.resolve()

/** One question after the other: a second one would take the place of the first, which then nobody could answer. */
export function isConfirmed(question: DialogOptions) {
  const ask = () =>
    new Promise<boolean>((answer) => {
      // A change of screen closes a dialog without either button.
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
