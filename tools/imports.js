import { readdirSync, readFileSync } from 'node:fs'
import { posix, relative, sep } from 'node:path'

const slashed = (path) => path.replaceAll(sep, '/')
const featureOf = (file) => /^src\/features\/([^/]+)\//.exec(file)?.[1]
const isScreen = (file) => /^src\/features\/[^/]+\/screens\//.test(file)
const mayUseScreens = (file) => isScreen(file) || /\/routes(\.ts)?$/.test(file)
const bare = (file) => file.replace(/(\/index)?(\.ts)?$/, '')

/** Returns the path of the imported module, or undefined for a package. */
function target(file, source) {
  if (source.startsWith('@/')) return bare(`src/${source.slice(2)}`)
  if (source.startsWith('.')) return bare(posix.join(posix.dirname(file), source))
}

export const readSources = (folder) =>
  Object.fromEntries(
    readdirSync(folder, { recursive: true, encoding: 'utf8' })
      .filter((file) => /(?<!\.test|\.d)\.(ts|vue)$/.test(file))
      .map((file) => [`${folder}/${slashed(file)}`, readFileSync(`${folder}/${file}`, 'utf8')]),
  )

/** Returns the imports that are part of a cycle. `place` maps a module to its group, such as a feature. */
function circlesOf(imports, place) {
  const steps = imports.filter(({ from, to }) => place(from) && place(to) && place(from) !== place(to))
  const next = new Map()
  for (const { from, to } of steps) next.set(place(from), [...(next.get(place(from)) ?? []), place(to)])
  return steps.flatMap(({ file, source, from, to }) => {
    const ways = new Map([[place(to), [place(from), place(to)]]])
    for (const [stop, way] of ways) {
      for (const one of next.get(stop) ?? []) if (!ways.has(one)) ways.set(one, [...way, one])
    }
    return ways.has(place(from)) ? [{ file, source, way: ways.get(place(from)).join(' → ') }] : []
  })
}

/** Finds import cycles of files and of features, except their screens. Ignores types and `import()`. */
export function findCircles(sources) {
  const imports = Object.entries(sources).flatMap(([file, text]) =>
    [...text.matchAll(/^(?:import|export) (?!type )(?:[\w\s{},*$]+ from )?'([^']+)'/gm)].map(
      ([, source]) => ({
        file,
        source,
        from: bare(file),
        to: target(file, source),
      }),
    ),
  )
  return [
    ...circlesOf(imports, (module) => module),
    ...circlesOf(imports, (module) => module && !mayUseScreens(module) && featureOf(module)),
  ]
}

/** Creates a lint rule that checks each import. `fault` returns the error message, if any. */
const importRule = (fault) => ({
  meta: { schema: false },
  create(context) {
    const file = slashed(relative(context.cwd, context.filename))
    const check = (node) => {
      const source = node.source?.value
      const message = source && fault({ file, source, isType: node.importKind === 'type' }, context.options)
      if (message) context.report({ node, message })
    }
    return { 'ImportDeclaration, ImportExpression, ExportNamedDeclaration, ExportAllDeclaration': check }
  },
})

export const importRules = {
  screens: importRule(({ file, source, isType }) => {
    const to = target(file, source)
    if (!to || !isScreen(to)) return
    if (featureOf(to) !== featureOf(file)) return "Another feature's screen is reached by its route's name."
    if (!isType && !mayUseScreens(file)) return 'Only routes.ts and other screens import a screen.'
  }),
  // The cycles are passed as options, so that ESLint drops its cache when they change.
  circles: importRule(({ file, source }, circles) => {
    const circle = circles.find((one) => one.file === file && one.source === source)
    return circle && `These imports run in a circle: ${circle.way}`
  }),
}
