import { Field } from 'vant/es'
import { wrapSetup } from './vantSetup'

interface Limited {
  maxlength?: string | number
  modelValue?: unknown
}

const lengthOf = (text: unknown) => [...String(text ?? '')].length

/** Applies `maxlength` only to typing. Vant would also truncate a longer value that a record already has. */
export function spareGivenTexts() {
  wrapSetup<Limited, object, unknown>(Field, (setup) => (props, context) => {
    if (!props.maxlength) return setup(props, context)
    const read = (given: Limited, name: keyof Limited) =>
      name === 'maxlength' ? Math.max(Number(given.maxlength), lengthOf(given.modelValue)) : given[name]
    return setup(new Proxy(props, { get: (given, name) => read(given, name as keyof Limited) }), context)
  })
}
