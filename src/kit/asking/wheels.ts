import PickerColumn from 'vant/es/picker/PickerColumn'
import { cloneVNode, type SetupContext, type VNode } from 'vue'
import { wrapSetup } from '../accessibility/vantSetup'

interface Wheel {
  value: string | number
  options: { text: string; value: string | number }[]
}

const steps: Record<string, number> = {
  ArrowUp: -1,
  ArrowDown: 1,
  PageUp: -10,
  PageDown: 10,
  Home: -Infinity,
  End: Infinity,
}

/**
 * Makes each wheel of a picker one tab stop with arrow keys; in Vant, every row is a tab stop. Relies on Vant
 * rendering a wheel as an element with one list, whose only child is the array of rows.
 */
wrapSetup<Wheel, SetupContext, () => VNode>(PickerColumn, (setup) => (wheel, context) => {
  const draw = setup(wheel, context)
  const place = () => wheel.options.findIndex(({ value }) => value === wheel.value)

  function turn(event: KeyboardEvent) {
    const wheels = (event.currentTarget as Element).closest('.van-picker')
    if (event.key === 'Enter') wheels?.querySelector<HTMLElement>('.van-picker__confirm')?.click()
    const step = steps[event.key]
    if (!step) return
    event.preventDefault()
    const next = Math.min(Math.max(place() + step, 0), wheel.options.length - 1)
    context.emit('change', wheel.options[next].value)
  }

  return () => {
    const drawn = draw()
    const [list] = drawn.children as VNode[]
    for (const row of (list.children as VNode[][])[0]) {
      row.props = { ...row.props, role: 'presentation', tabindex: undefined }
    }
    const text = String(wheel.options[place()]?.text ?? '')
    return cloneVNode(drawn, {
      role: 'spinbutton',
      tabindex: 0,
      // Gets the name of the wheel from its value: "年" from "2026年".
      'aria-label': /^\d+(\D+)$/.exec(text)?.[1] ?? '选项',
      'aria-valuetext': text,
      'aria-valuenow': place() + 1,
      'aria-valuemin': 1,
      'aria-valuemax': wheel.options.length,
      onKeydown: turn,
    })
  }
})
