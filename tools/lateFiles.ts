import type { Plugin } from 'vite'
import { replaceModule } from './replaceModule.ts'

/** Replaces `__vitePreload`, in which Vite wraps each `import()`. */
const arrivals = replaceModule(
  /vite\/preload-helper/,
  () => `export { whenArrived as __vitePreload } from '@/shell/arrivals'`,
)

/** For weak networks: lazy-loaded scripts include their styles, and failed downloads can be repeated. */
export const lateFiles = () => [arrivals, stylesInScripts]

const stylesInScripts: Plugin = {
  name: 'late-files',
  apply: 'build',
  config: () => ({
    build: {
      modulePreload: {
        polyfill: false,
        resolveDependencies: (file, needed, { hostType }) =>
          hostType === 'js' ? [...new Set([file, ...needed])].filter((one) => !isStart(one)) : needed,
      },
    },
  }),
  generateBundle(_, bundle) {
    for (const chunk of Object.values(bundle)) {
      if (chunk.type !== 'chunk' || isStart(chunk.fileName)) continue
      // Makes newer web views compile the functions during the download, and not after the user's tap.
      if (chunk.moduleIds.some((id) => /\/src\/(kit|features)\//.test(id)))
        chunk.code = `//# allFunctionsCalledOnLoad\n${chunk.code}`
      for (const file of chunk.viteMetadata!.importedCss) {
        const { source } = bundle[file] as { source: string }
        const styles = JSON.stringify(source.replaceAll('url(./', 'url(./assets/'))
        chunk.code += `\n;document.head.appendChild(document.createElement("style")).textContent=${styles}`
        delete bundle[file]
      }
      chunk.viteMetadata!.importedCss.clear()
    }
  },
}

const isStart = (file: string) => /^assets\/(index|start|rolldown-runtime)-/.test(file)
