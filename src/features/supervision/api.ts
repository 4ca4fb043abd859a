import { asPage, type Listed } from '@/kit/pagedList'
import { filled, type Query } from '@/outside/address'
import { get } from '@/outside/backend'
import { dataPresent } from '@/outside/success'
import type { Violation } from './violation'

export const listViolations = (filter: Query, page: number, pageSize: number) => {
  const query = { ...filled(filter), pageNum: page + 1, pageSize }
  return asPage(get<Listed<Violation>>('/api/getViolationList', { query, success: dataPresent }))
}
