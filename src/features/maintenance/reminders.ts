import { asPage, type Listed } from '@/kit/reading/pagedList'
import type { Tone } from '@/kit/showing/status'
import { post } from '@/outside/backend'
import { dataOrCode } from '@/outside/success'

/** A vehicle with the day on which its insurance or its inspection runs out. */
export interface ExpiryNotice {
  carNo: string
  departmentName: string
  brand: string
  expiryTime: string
  /** Negative after the expiry date. */
  remainDays: number
}

export interface NoticeSearch {
  carNo: string
  orgId: string
  orgNature: string
  /** "0" insurance, "1" annual inspection. */
  type: '0' | '1'
}

export const listExpiryNotices = (search: NoticeSearch, page: number, pageSize: number) =>
  asPage(
    post<Listed<ExpiryNotice>>(
      '/api/getCarNoticeDetail',
      { ...search, pageNum: page + 1, pageSize },
      { success: dataOrCode },
    ),
  )

export function urgency(remainDays: number): Tone | undefined {
  if (remainDays < 0) return 'bad'
  if (remainDays <= 30) return 'waiting'
  if (remainDays <= 90) return 'going'
}
