/** What a record says, under the labels of its form. */
type Texts = ReadonlyMap<string, string>

/**
 * What a colleague has changed in a record since it was `opened` here. What was not touched follows theirs, what was
 * typed stays: `isTyped` tells a form which is which.
 */
export function theirsIn(here: Texts, opened: Texts, stored: Texts) {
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
