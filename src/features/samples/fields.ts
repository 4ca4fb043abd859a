import type { RouteName } from '@/shell/navigation'

/** A field of a mock-up. Its value is never sent or stored. */
export interface Field {
  label: string
  hint?: string
  value?: string
  is?: 'read' | 'secret' | 'opinion' | 'day' | 'area' | 'marks' | 'pictures'
  choices?: string[]
  required?: boolean
  unit?: string
  /** Shows the year of a date. */
  hasYear?: boolean
}

export const sampleText = '接口返回数据'
export const unit = '示例单位'
export const person = '张*'
export const mobile = '138****0000'

/** Creates a text field. Its label is the default placeholder. */
export const typed = (label: string, hint = label, value = ''): Field => ({
  label: `${label}：`,
  hint,
  value,
})
export const read = (label: string, value = sampleText): Field => ({ label: `${label}：`, value, is: 'read' })
export const day = (label: string, hint: string, value = ''): Field => ({ label, hint, value, is: 'day' })
/** Creates a field with options. `none` is the label of the empty option. */
export const choice = (label: string, choices: string[], none = '请选择'): Field => ({
  label: `${label}：`,
  hint: none,
  choices: ['', ...choices],
})
export const pick = (label: string, hint: string, choices: string[], value = ''): Field => ({
  label: `${label}：`,
  hint,
  choices,
  value,
})
export const days = (label: string, from = '开始时间', to = '结束时间') => [
  day(`${label}：`, from),
  day('至', to),
]
export const needed = (fields: Field[]) => fields.map((field) => ({ ...field, required: true }))

export interface Button {
  text: string
  opens?: RouteName
  query?: Record<string, string>
  /** Returns to the previous screen. */
  closes?: boolean
  empties?: boolean
}

/** Returns the initial value of each field by its index. */
export const valuesOf = (fields: Field[]): Record<string, string> =>
  Object.fromEntries(fields.map(({ value = '' }, place) => [place, value]))

/** Formats a date as 3/5, or as 2020-3-5 if `hasYear` is set. */
export function shortDay(day: string, hasYear?: boolean) {
  const plain = day.slice(0, 10).replace(/-0/g, '-')
  return hasYear ? plain : plain.replace(/^\d+-/, '').replace('-', '/')
}
