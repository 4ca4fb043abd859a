import { readFileSync } from 'node:fs'
import type { Rolldown } from 'vite'

type Graph = Rolldown.ChunkingContext

/** What most screens stand on. Every other library is fetched only with the code that imports it. */
const everyday = /^(vue|@vue\/.*|vue-router|pinia|axios|vant|@vant\/(use|popperjs)|dayjs|@lucide\/vue)$/
const { dependencies } = JSON.parse(readFileSync('package.json', 'utf8')) as { dependencies: object }

const packageOf = (id: string) => /.*node_modules\/((?:@[^/]+\/)?[^/]+)/.exec(id)?.[1]

function library(id: string) {
  const name = packageOf(id)
  return name && name in dependencies && !everyday.test(name) ? name.replace(/^@.*\//, '') : null
}

/** The libraries without which a module cannot run. */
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
  // A component's styles stay with its script.
  return [...place, ...librariesOf(id.split('?')[0]!, graph)].join('-')
}

/**
 * Few files, because each costs a round trip: what the login needs, the kit, and of each feature its screens
 * and the rest, which other features may use. Code that imports a large library stands apart ("kit-ol").
 */
export const chunks: Rolldown.CodeSplittingOptions = {
  groups: [
    { name: 'start', tags: ['$initial'], priority: 2 },
    { name: ownChunk, debugName: 'own', includeDependenciesRecursively: false, priority: 1 },
    { name: library, debugName: 'libraries' },
  ],
}
