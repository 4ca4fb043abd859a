import { Field, type FieldInstance, type FieldProps } from 'vant/es'
import { onBeforeUnmount, watchEffect } from 'vue'
import { widthOf } from '../showing/textWidth'
import { beside } from './beside'

const changed = new Set<HTMLElement>()

/** The values of a group stand under one another, as on a card: its longest label makes the room for all. */
function align() {
  for (const group of changed) {
    const labels = [...group.querySelectorAll(':scope > .van-field > .van-field__label')]
    const widths = labels.map(({ textContent }) => widthOf((textContent ?? '').replace(/[:：]$/, '')) + 1)
    group.style.setProperty('--labels', String(Math.max(4, ...widths)))
  }
  changed.clear()
}

export function alignValues() {
  beside<FieldInstance & FieldProps>(Field, (field) => {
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
