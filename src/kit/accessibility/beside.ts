import { type ComponentInternalInstance, type ComponentPublicInstance, getCurrentInstance } from 'vue'

/**
 * Puts another set-up around that of one of Vant's components. This and the names of its classes are no promise of
 * Vant's, which is why its version is pinned.
 */
export function wrapSetup<Props, Context, Draw>(
  component: object,
  wrap: (setup: (props: Props, context: Context) => Draw) => (props: Props, context: Context) => Draw,
) {
  const vant = component as { name: string; setup?: (props: Props, context: Context) => Draw }
  if (!vant.setup) throw new Error(`${vant.name} has no set-up any more`)
  vant.setup = wrap(vant.setup)
}

/** Runs something beside the set-up of each instance of one of Vant's components. */
export function beside<Shown>(component: object, also: (shown: Shown & ComponentPublicInstance) => void) {
  wrapSetup(component, (setup) => (props, context) => {
    const draw = setup(props, context)
    also((getCurrentInstance() as ComponentInternalInstance).proxy as Shown & ComponentPublicInstance)
    return draw
  })
}

/** Without a value the attribute goes. */
export function mark(element: Element, attribute: string, value?: string | false | null) {
  if (value) element.setAttribute(attribute, value)
  else element.removeAttribute(attribute)
}
