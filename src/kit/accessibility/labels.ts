import { Field, type FieldInstance, type FieldProps } from 'vant/es'
import { onBeforeUnmount, watchEffect } from 'vue'
import { widthOf } from '../showing/textWidth'
import { extendSetup } from './vantSetup'

const changed = new Set<HTMLElement>()

/** Labels beside their fields, not above them. */
const besideField = '.van-field > .van-field__label:not(.van-field__label--top)'

/**
 * Aligns the values of each group of fields: all its labels get the width of the longest one. Ignores very long
 * labels, which would leave too little room for the values.
 */
function align() {
  for (const group of changed) {
    const labels = [...group.querySelectorAll(besideField)]
    const widths = labels.map(({ textContent }) => widthOf((textContent ?? '').replace(/[:：]$/, '')) + 1)
    group.style.setProperty('--labels', String(Math.max(4, ...widths.filter((width) => width < 10))))
  }
  changed.clear()
}

/** A group is a whole form with all its cards. Outside a form, it is the parent element of the fields. */
export function alignValues() {
  extendSetup<FieldInstance & FieldProps>(Field, (field) => {
    let group: HTMLElement | null = null
    function note() {
      const row = field.$el as HTMLElement
      group ??= row.closest<HTMLElement>('.cards') ?? row.parentElement
      if (!group) return
      if (!changed.size) queueMicrotask(align)
      changed.add(group)
    }
    watchEffect(() => void (field.label, note()), { flush: 'post' })
    onBeforeUnmount(note)
  })
}
