import { readFileSync } from 'node:fs'
import type { Plugin } from 'vite'

const library = 'node_modules/pdfjs-dist'
const decoder = 'openjpeg_nowasm_fallback.js'

/** PDF.js loads this image decoder by a fixed name. Its folder contains the version in place of a hash. */
export const scanDecoder = (): Plugin => ({
  name: 'scan-decoder',
  apply: 'build',
  generateBundle() {
    const { version } = JSON.parse(readFileSync(`${library}/package.json`, 'utf8')) as { version: string }
    const source = readFileSync(`${library}/wasm/${decoder}`)
    this.emitFile({ type: 'asset', fileName: `assets/pdfjs-${version}/${decoder}`, source })
  },
})
