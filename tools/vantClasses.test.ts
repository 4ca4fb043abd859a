/*
 * Collects the Vant class selectors in `src` and looks each up in the installed package, first in
 * its style sheet, then in its scripts. Paths are relative to the project root.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

const read = (folder: string, files: RegExp) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((file) => files.test(file))
    .map((file) => readFileSync(`${folder}/${file}`, 'utf8'))
    .join('\n')

test('every Vant class that the client uses exists in the installed version of Vant', () => {
  const styles = read('node_modules/vant/lib', /^index\.css$/)
  // The lookahead keeps `.van-tabs` from counting as a match for `van-tab`.
  const isStyled = (name: string) => RegExp(`\\.${name}(?![\\w-])`).test(styles)
  // Some classes have no style in Vant. Its scripts build their names from words, so this searches for the words.
  const isBuilt = (name: string) => {
    // `van-button__text--large` splits into an empty string, `button`, `text` and `large`.
    const [, component, ...words] = name.split(/^van-|__|--/)
    const code = read('node_modules/vant/es', RegExp(`^(${component}|composables)\\W.*\\.mjs$`))
    return words.every((word) => code.includes(`"${word}"`))
  }
  // Needs the leading dot, so only names written as selectors count.
  const named = read('src', /(?<!\.d)\.(ts|vue|css)$/).matchAll(/\.(van-[\w-]+)/g)
  const gone = [...new Set([...named].map(([, name]) => name!))].filter(
    (name) => !isStyled(name) && !isBuilt(name),
  )
  expect(gone).toEqual([])
})
