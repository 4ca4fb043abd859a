import type { Plugin } from 'vite'
import { replaceModule } from './replaceModule.ts'

/** Vite wraps each `import()` in the `__vitePreload` of this module. */
const arrivals = replaceModule(
  /vite\/preload-helper/,
  () => `export { whenArrived as __vitePreload } from '@/shell/arrivals'`,
)

/** How the files behind the start arrive on a weak network: styles inside their script, and nothing lost for good. */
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
      // Newer web views then compile our code while it is fetched ahead, instead of after the tap.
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
