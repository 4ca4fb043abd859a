import { readFileSync } from 'node:fs'
import type { Plugin } from 'vite'

const library = 'node_modules/pdfjs-dist'
const decoder = 'openjpeg_nowasm_fallback.js'

/** The reader of letters asks for this file by its name, so its folder tells the versions apart in place of a hash. */
export const scanDecoder = (): Plugin => ({
  name: 'scan-decoder',
  apply: 'build',
  generateBundle() {
    const { version } = JSON.parse(readFileSync(`${library}/package.json`, 'utf8')) as { version: string }
    const source = readFileSync(`${library}/wasm/${decoder}`)
    this.emitFile({ type: 'asset', fileName: `assets/pdfjs-${version}/${decoder}`, source })
  },
})
