/** For a number that begins as 0: the first digit takes its place, wherever the finger has put the cursor. */
export function selectZero({ target }: Event) {
  if (target instanceof HTMLInputElement && target.value === '0' && !target.readOnly) target.select()
}
