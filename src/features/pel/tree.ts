import type { Code } from '@/outside/backend'

/** A unit or a vehicle in the flat list that is the service's tree. */
export interface PelNode {
  ID: Code
  /** Nothing, or 0, above the root. */
  PID?: Code | null
  NAME?: string
  NODE_TYPE?: string
  /** The unit to which it belongs. */
  GROUPNAME?: string
}

const isTop = ({ PID }: PelNode) => !PID || String(PID) === '0'

/** The root with its branches; what cannot be reached from it follows alone, without what is below. */
export function branches(nodes: PelNode[], isRoot = isTop) {
  const byParent = new Map<string, PelNode[]>()
  for (const node of nodes) {
    const parent = String(node.PID ?? '')
    if (parent === String(node.ID)) continue
    if (!byParent.has(parent)) byParent.set(parent, [])
    byParent.get(parent)!.push(node)
  }
  const root = nodes.find(isRoot)
  const placed = new Set(root && [root])
  const below = (node: PelNode) => (placed.has(node) ? byParent.get(String(node.ID)) : undefined)
  // The set grows while it is read.
  for (const node of placed) below(node)?.forEach((child) => placed.add(child))
  return { root, tops: root ? [root, ...nodes.filter((node) => !placed.has(node))] : [], below }
}
