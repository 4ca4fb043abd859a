import type { Plugin, Rolldown } from 'vite'

/** Replaces a module of a library in the build. The build fails if the library no longer has this module. */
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
