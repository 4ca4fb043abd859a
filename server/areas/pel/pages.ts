/*
 * Wraps one page of rows with the totals that the client's pager needs.
 */
import type { PelPage } from '../../../src/features/pel/user.ts'
import { page, type Query } from '../../core/queries.ts'

/**
 * Without a usable `ps`, 10 rows count as a page: 23 rows give 3 pages.
 */
export const pelPage = <Row>(rows: readonly Row[], { pi, ps }: Query) =>
  ({
    list: page(rows, pi, ps, 1),
    total: rows.length,
    pages: Math.ceil(rows.length / (Number(ps) || 10)),
  }) satisfies PelPage<Row>
