import { readFileSync } from 'node:fs'
import type { Rolldown } from 'vite'

type Graph = Rolldown.ChunkingContext

/** Libraries that most screens use. The others are loaded only with the code that imports them. */
const everyday = /^(vue|@vue\/.*|vue-router|pinia|axios|vant|@vant\/(use|popperjs)|dayjs|@lucide\/vue)$/
const { dependencies } = JSON.parse(readFileSync('package.json', 'utf8')) as { dependencies: object }

const packageOf = (id: string) => /.*node_modules\/((?:@[^/]+\/)?[^/]+)/.exec(id)?.[1]

function library(id: string) {
  const name = packageOf(id)
  return name && name in dependencies && !everyday.test(name) ? name.replace(/^@.*\//, '') : null
}

/** Returns the libraries beyond `everyday` that a module imports, directly or through other modules. */
function librariesOf(id: string, graph: Graph) {
  const reached = new Set([id])
  for (const one of reached) {
    if (!packageOf(one)) graph.getModuleInfo(one)?.importedIds.forEach((next) => reached.add(next))
  }
  return [...new Set([...reached].flatMap((one) => library(one) ?? []))].sort()
}

function ownChunk(id: string, graph: Graph) {
  const name = packageOf(id)
  if (name) return everyday.test(name) ? 'kit' : null
  const [, feature, screens] = /.*\/src\/features\/([^/]+)\/(screens\/)?/.exec(id) ?? []
  const place = feature ? [feature, ...(screens ? ['screens'] : [])] : ['kit']
  // Without the query, a component's styles get the same chunk as its script.
  return [...place, ...librariesOf(id.split('?')[0]!, graph)].join('-')
}

/**
 * Splits the build into few files, because each costs a round trip: one for the start, one for the kit, and
 * two for each feature. Code that imports a large library gets a file of its own, such as "kit-ol".
 */
export const chunks: Rolldown.CodeSplittingOptions = {
  groups: [
    { name: 'start', tags: ['$initial'], priority: 2 },
    { name: ownChunk, debugName: 'own', includeDependenciesRecursively: false, priority: 1 },
    { name: library, debugName: 'libraries' },
  ],
}
