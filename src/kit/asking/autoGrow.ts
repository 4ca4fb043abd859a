/** Props for a one-line field that grows with its text. `autosize` is slow, so new browsers use CSS. */
export const autoGrow = {
  type: 'textarea',
  rows: 1,
  autosize: !CSS.supports('field-sizing', 'content'),
} as const
