/** For names and passwords, which are compared to the letter: an iPhone would begin them with a capital. */
export const asTyped = { autocapitalize: 'none', autocorrect: 'off' } as const
