import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { replaceModule } from './replaceModule.ts'

const vant = 'node_modules/vant/es'
const read = (file: string) => readFileSync(file, 'utf8')
const dashed = (name: string) => name.replace(/\B[A-Z]/g, '-$&').toLowerCase()

/** Vant's components that the sources name: as a tag, or in an import such as `showFailToast`. */
function componentsInUse(known: string[]) {
  const sources = readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter((file) => /\.(vue|ts)$/.test(file))
    .map((file) => read(`src/${file}`))
    .join('\n')
  const tags = [...sources.matchAll(/<van-?([\w-]+)/gi)].map(([, name]) => name!)
  const imported = [...sources.matchAll(/import \{([^}]*)\} from 'vant/g)].flatMap(([, names]) =>
    names!.match(/\w+/g)!,
  )
  const names = [...tags, ...imported].map((name) => `-${dashed(name)}`)
  return known.filter((component) => names.some((name) => name.endsWith(`-${component}`)))
}

/** Each component lists its style sheets, those that it builds on first. */
function stylesInUse() {
  const known = readdirSync(vant).filter((name) => existsSync(`${vant}/${name}/style/index.mjs`))
  const sheets = componentsInUse(known).flatMap((name) => {
    const folder = `${vant}/${name}/style`
    return [...read(`${folder}/index.mjs`).matchAll(/"(.*\.css)"/g)].map(([, file]) => join(folder, file!))
  })
  return [...new Set(sheets)].map(read).join('\n')
}

/** Cuts Vant's style sheet down to the components in use. Its icon font becomes a file that nothing waits for. */
export const vantStyles = () =>
  replaceModule(/vant\/lib\/index\.css$/, function () {
    const styles = stylesInUse()
    const [rest, font] = /src:url\(data:font\/woff2[^,]*,([^)]*)\)[^}]*/.exec(styles) ?? []
    if (!rest || !font) this.error('The style sheets in use bring no icon font.')
    const file = this.emitFile({ type: 'asset', name: 'icons.woff2', source: Buffer.from(font, 'base64') })
    return styles.replace(rest, `src:url(__VITE_ASSET__${file}__)`)
  })
