import { Field, type FieldInstance, type FieldProps } from 'vant/es'
import { watchEffect } from 'vue'
import { extendSetup, mark } from './vantSetup'

/** Makes each field one tab stop, and tells screen readers if it is required, invalid or opens a popup. */
export function completeFields() {
  extendSetup<FieldInstance & FieldProps>(Field, (field) =>
    watchEffect(
      () => {
        const row = field.$el as HTMLElement
        const opens = !field.disabled && (field.isLink || (field.readonly && field.rightIcon))
        const isRefused = field.error || field.getValidationStatus() === 'failed'
        // Vant also makes the whole row a button with a tab stop.
        mark(row, 'role')
        mark(row, 'tabindex')
        const control = row.querySelector('input.van-field__control, textarea')
        if (control) {
          mark(control, 'aria-haspopup', opens && 'dialog')
          mark(control, 'aria-required', Boolean(field.rules?.some(({ required }) => required)) && 'true')
          mark(control, 'aria-invalid', isRefused && 'true')
        }
        const icon = !field.readonly && field.rightIcon && row.querySelector('.van-field__right-icon')
        if (icon) {
          mark(icon, 'role', 'button')
          mark(icon, 'tabindex', '0')
          mark(icon, 'aria-label', '选择')
        }
        const choices = row.querySelector('[role=radiogroup]')
        if (choices) mark(choices, 'aria-labelledby', row.querySelector('label')?.id)
      },
      { flush: 'post' },
    ),
  )
}
