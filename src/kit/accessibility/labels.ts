import { Field, type FieldInstance, type FieldProps } from 'vant/es'
import { onBeforeUnmount, watchEffect } from 'vue'
import { widthOf } from '../showing/textWidth'
import { extendSetup } from './vantSetup'

const changed = new Set<HTMLElement>()

/** Aligns the values of each group of fields: all its labels get the width of the longest one. */
function align() {
  for (const group of changed) {
    const labels = [...group.querySelectorAll(':scope > .van-field > .van-field__label')]
    const widths = labels.map(({ textContent }) => widthOf((textContent ?? '').replace(/[:：]$/, '')) + 1)
    group.style.setProperty('--labels', String(Math.max(4, ...widths)))
  }
  changed.clear()
}

export function alignValues() {
  extendSetup<FieldInstance & FieldProps>(Field, (field) => {
    let group: HTMLElement | null = null
    function note() {
      group ??= (field.$el as HTMLElement).parentElement
      if (!group) return
      if (!changed.size) queueMicrotask(align)
      changed.add(group)
    }
    watchEffect(() => void (field.label, note()), { flush: 'post' })
    onBeforeUnmount(note)
  })
}
