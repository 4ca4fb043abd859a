import type { Code } from '@/outside/backend'

/** A unit or vehicle. The server sends the tree as a flat list of these nodes. */
export interface PelNode {
  ID: Code
  /** The `ID` of the parent. Empty or 0 for the root. */
  PID?: Code | null
  NAME?: string
  NODE_TYPE?: string
  /** The unit that the node belongs to. */
  GROUPNAME?: string
}

const isTop = ({ PID }: PelNode) => !PID || String(PID) === '0'

/** Builds the tree. Nodes outside the root's subtree are listed after the root, without their children. */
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
  // This loop also visits the nodes that it adds to the set.
  for (const node of placed) below(node)?.forEach((child) => placed.add(child))
  return { root, tops: root ? [root, ...nodes.filter((node) => !placed.has(node))] : [], below }
}
