import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { replaceModule } from './replaceModule.ts'

const vant = 'node_modules/vant/es'
const read = (file: string) => readFileSync(file, 'utf8')
const dashed = (name: string) => name.replace(/\B[A-Z]/g, '-$&').toLowerCase()

/** Returns the Vant components that `src` uses as a tag or imports, such as `showFailToast`. */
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

/** Joins the style sheets of the components in use. Each component lists those of its dependencies first. */
function stylesInUse() {
  const known = readdirSync(vant).filter((name) => existsSync(`${vant}/${name}/style/index.mjs`))
  const sheets = componentsInUse(known).flatMap((name) => {
    const folder = `${vant}/${name}/style`
    return [...read(`${folder}/index.mjs`).matchAll(/"(.*\.css)"/g)].map(([, file]) => join(folder, file!))
  })
  return [...new Set(sheets)].map(read).join('\n')
}

/** Reduces Vant's style sheet to the components in use. Moves the icon font into a file that loads later. */
export const vantStyles = () =>
  replaceModule(/vant\/lib\/index\.css$/, function () {
    const styles = stylesInUse()
    const [rest, font] = /src:url\(data:font\/woff2[^,]*,([^)]*)\)[^}]*/.exec(styles) ?? []
    if (!rest || !font) this.error('The style sheets in use bring no icon font.')
    const file = this.emitFile({ type: 'asset', name: 'icons.woff2', source: Buffer.from(font, 'base64') })
    return styles.replace(rest, `src:url(__VITE_ASSET__${file}__)`)
  })
