import { partOf, type Reply } from '@/outside/backend'
import type { Page } from '../reading/pagedList'

/** More than one vehicle has costs of one kind, or one inspection documents. */
const allRows = 1000

/** Whether a deletion has arrived. Only a list that came whole can tell. */
export const isMissingIn = <Row>(
  load: (size: number) => Promise<Reply<Page<Row>>>,
  isIt: (row: Row) => boolean,
) => partOf(load(allRows), ({ rows = [], total }) => rows.length >= total && !rows.some(isIt))
