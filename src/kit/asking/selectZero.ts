/** Selects the initial 0 of a number field when the user taps it. The first typed digit then replaces it. */
export function selectZero({ target }: Event) {
  if (target instanceof HTMLInputElement && target.value === '0' && !target.readOnly) target.select()
}
