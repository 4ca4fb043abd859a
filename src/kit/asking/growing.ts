/** A field of one line that grows with its text. Vant measures each with a layout of its own; newer phones need none. */
export const growing = {
  type: 'textarea',
  rows: 1,
  autosize: !CSS.supports('field-sizing', 'content'),
} as const
