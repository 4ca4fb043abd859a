import { post } from '@/platform/backend'
import { dataPresent } from '@/platform/success'
import type { Organisation } from './organisation'

/** The top organisations of a tree; some trees have one, others a list. */
async function fetchTree(path: string, filter: object) {
  const reply = await post<{ data: Organisation | Organisation[] }>(path, filter, { success: dataPresent })
  return reply.ok ? [reply.body.data].flat() : undefined
}

/** The organisations for a kind of choice: 1 a department, 2 a fleet, 5 any. */
export const fetchKindTree = (type: string | number) => fetchTree('/api/getKindTree', { orgName: '', type })
