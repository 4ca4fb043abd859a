/*
 * Serves notices, guides and documents to all users and remembers who has read which notice.
 * insertRead stores a key made of user and notice, and the list of notifications looks up the same
 * key to mark each row for the user who asks.
 */
import type { Area, Platform } from '../../core/platform.ts'
import { criteria, filter, includes, paged } from '../../core/queries.ts'
import { defineTable, type WithTables } from '../../core/records.ts'
import { everybody } from '../../core/rights.ts'
import type { User } from '../../core/users.ts'
import { documents, type Notification, notifications } from './publications.ts'
import { seedNews } from './seed.ts'

const reads = defineTable<{ key: string }>('reads', 'key')

/**
 * The space keeps pairs apart: without it, user 1 with notice 12 and user 11 with notice 2 would
 * share a key.
 */
const readKey = ({ userId }: User, id: unknown) => `${userId} ${id}`
const readMark = 3

export const news: Area = { serve, seed: seedNews }

function serve(platform: Platform) {
  const { get, post } = platform

  get('/api/talNotificationsByCriteria', everybody, ({ query, user }) => {
    const { data, recordsTotal } = criteria(notifications(platform).rows, query)
    return { data: data.map((row) => withReadMark(platform, user, row)), recordsTotal }
  })
  get('/api/talDocumentsByCriteria', everybody, ({ query }) => criteria(documents(platform).rows, query))
  get('/api/getTalDocumentsbyTitle', everybody, ({ query }) => {
    const found = filter(documents(platform).rows, query, {
      title: ({ documentTitle }, text) => includes(documentTitle, text),
    })
    return paged(found, query)
  })
  post('/api/insertRead', everybody, ({ body, user }) => {
    const { id } = notifications(platform).get(body.notificationId)
    reads(platform).add({ key: readKey(user, id) })
    return true
  })
}

/**
 * Returns a copy, because the row in the table is shared by all users. The mark is set after the
 * query has run, so criteria work on the stored deleteflag.
 */
const withReadMark = (platform: WithTables, user: User, row: Notification) =>
  reads(platform).find(readKey(user, row.id)) ? { ...row, deleteflag: readMark } : row
