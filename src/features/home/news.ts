import { formatTime } from '@/kit/asking/period'
import type { AttachmentReference } from '@/kit/asking/uploads'
import type { Loaded } from '@/kit/reading/loaded'
import { openScreen } from '@/shell/navigation'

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

/** A document. The app lists documents but can't open them. */
export interface DocumentRecord {
  documentTitle: string
  createdon: string
}

/** A row in a list of notices and documents. */
export interface News extends Partial<Omit<NoticeRecord, 'type'>> {
  type: '信息公开' | '文档下载'
  Title: string
  createdon: string
}

export const noticeRow = (row: NoticeRecord): News => ({
  ...row,
  createdon: formatTime(row.createdon),
  Title: row.notificationTitle,
  type: '信息公开',
})

export const documentRow = (row: DocumentRecord): News => ({
  ...row,
  createdon: formatTime(row.createdon),
  Title: row.documentTitle,
  type: '文档下载',
})

const readFlag = 3
export const isRead = ({ deleteflag }: News) => Number(deleteflag) === readFlag

/** Returns the label that shows whether the user has read a notice. */
export const readMark = (notice: News) => (isRead(notice) ? '已读' : '未读')

/** Opens a notice and marks it as read in the home's list, without waiting for the server. */
export async function openNotice(notice: News, shown: Loaded<News[]>) {
  await openScreen('informationConsultantDetail', {}, { data: notice })
  shown.value = shown.value.map((row) => (row === notice ? { ...row, deleteflag: readFlag } : row))
}
