import dayjs from 'dayjs'
import type { AttachmentReference } from '@/kit/MultiUploader.vue'

/** A published notice or service guide. */
export interface NoticeRecord {
  id: string | number
  notificationTitle: string
  createdby: string
  createdon: string
  /** The body as HTML. */
  richSnippets?: string
  multifiles?: AttachmentReference[]
  deleteflag?: number
  type: number | string
}

/** A document; it can be seen in the list only. */
export interface DocumentRecord {
  documentTitle: string
  createdon: string
}

/** A row of the news, with what it shows. */
export interface News extends Partial<Omit<NoticeRecord, 'type'>> {
  type: '信息公开' | '文档下载'
  Title: string
  createdon: string
}

const shownTime = (time: string) => (time ? dayjs(time).format('YYYY-MM-DD HH:mm:ss') : '')

export const noticeRow = (row: NoticeRecord): News => ({
  ...row,
  createdon: shownTime(row.createdon),
  Title: row.notificationTitle,
  type: '信息公开',
})

export const documentRow = (row: DocumentRecord): News => ({
  ...row,
  createdon: shownTime(row.createdon),
  Title: row.documentTitle,
  type: '文档下载',
})

export const isRead = ({ deleteflag }: News) => Number(deleteflag) === 3
