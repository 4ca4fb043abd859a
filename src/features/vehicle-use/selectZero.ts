/** For a number that begins as 0: the first digit takes its place, wherever the finger has put the cursor. */
export function selectZero({ target }: Event) {
  const field = target as HTMLInputElement
  if (field.value === '0') field.select()
}
