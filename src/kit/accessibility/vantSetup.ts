import { type ComponentInternalInstance, type ComponentPublicInstance, getCurrentInstance } from 'vue'

/**
 * Wraps the `setup` function of a Vant component. Vant's `setup` and class names may change in any release,
 * so its version is pinned.
 */
export function wrapSetup<Props, Context, Draw>(
  component: object,
  wrap: (setup: (props: Props, context: Context) => Draw) => (props: Props, context: Context) => Draw,
) {
  const vant = component as { name: string; setup?: (props: Props, context: Context) => Draw }
  if (!vant.setup) throw new Error(`${vant.name} has no set-up any more`)
  vant.setup = wrap(vant.setup)
}

/** Calls `also` in the setup of each instance of a Vant component. */
export function extendSetup<Shown>(
  component: object,
  also: (shown: Shown & ComponentPublicInstance) => void,
) {
  wrapSetup(component, (setup) => (props, context) => {
    const draw = setup(props, context)
    also((getCurrentInstance() as ComponentInternalInstance).proxy as Shown & ComponentPublicInstance)
    return draw
  })
}

/** Sets an attribute, or removes it if the value is empty. */
export function mark(element: Element, attribute: string, value?: string | false | null) {
  if (value) element.setAttribute(attribute, value)
  else element.removeAttribute(attribute)
}
