import type { Plugin, Rolldown } from 'vite'

/** The build takes our own code in the place of a library's module, and fails once the library has it no more. */
export function replaceModule(id: RegExp, code: (this: Rolldown.PluginContext) => string): Plugin {
  let isThere = false
  return {
    name: `replace ${id}`,
    apply: 'build',
    load: {
      order: 'pre',
      filter: { id },
      handler() {
        isThere = true
        return code.call(this)
      },
    },
    buildEnd(error) {
      if (!error && !isThere) this.error('Nothing is loaded by this name any more.')
    },
  }
}
