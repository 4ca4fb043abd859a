/** What a record says, under the labels of its form. */
type Facts = ReadonlyMap<string, string>

/**
 * The changes that a colleague has made to a record since it was `opened` here. `isTyped` tells which fields the user has
 * changed: those stay, and all others take what the colleague wrote.
 */
export function theirsIn(here: Facts, opened: Facts, stored: Facts) {
  const isTyped = (label: string) => here.get(label) !== opened.get(label)
  const changes = [...stored]
    .filter(([label, text]) => text !== opened.get(label) && text !== here.get(label))
    .map(([label, text]) => {
      const own = isTyped(label) ? `（本页：${here.get(label) || '无'}）` : ''
      return `${label}：${text || '无'}${own}`
    })
  return { changes, isTyped }
}

/** The same for a form of plain fields, named by `labels`: those that were not touched take what the colleague wrote. */
export function takeTheirs<Form extends object>(
  form: Form,
  opened: Form,
  stored: Form,
  labels: Partial<Record<keyof Form, string>>,
  wordOf = (_name: keyof Form, value: Form[keyof Form]) => String(value ?? ''),
) {
  const named = Object.entries(labels) as [keyof Form, string][]
  const textsOf = (one: Form) => new Map(named.map(([name, label]) => [label, wordOf(name, one[name])]))
  const { changes, isTyped } = theirsIn(textsOf(form), textsOf(opened), textsOf(stored))
  for (const [name, label] of named) if (!isTyped(label)) form[name] = stored[name]
  return changes
}

/** Asked before anything is sent over those changes; nothing where there are none. */
export const questionAbout = (subject: string, changes: string[]) =>
  changes.length
    ? [`该${subject}已有更新：`, ...changes, '您改过的内容以本页为准。是否提交？'].join('\n')
    : undefined
