import { type ComponentInternalInstance, type ComponentPublicInstance, getCurrentInstance } from 'vue'

type Setup = (props: object, context: object) => unknown

/** Runs something beside the set-up of each instance of one of Vant's components. */
export function beside<Shown>(component: object, also: (shown: Shown & ComponentPublicInstance) => void) {
  const vant = component as { setup: Setup }
  const { setup } = vant
  vant.setup = (props, context) => {
    const render = setup(props, context)
    also((getCurrentInstance() as ComponentInternalInstance).proxy as Shown & ComponentPublicInstance)
    return render
  }
}

/** Without a value the attribute goes. */
export function mark(element: Element, attribute: string, value?: string | false | null) {
  if (value) element.setAttribute(attribute, value)
  else element.removeAttribute(attribute)
}
