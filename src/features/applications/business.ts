import type { Choice } from '@/kit/reading/dictionary'
import type { Page } from '@/kit/reading/pagedList'
import type { Lines } from '@/kit/showing/lines'
import { type Code, isSame, type Reply } from '@/outside/backend'
import { persistent } from '@/outside/storage'
import type { QueryOf, RouteName } from '@/shell/navigation'
import type { RowTask } from './records'
import { progressTexts, stage, stageTexts } from './stages'

export type Listing = 'waiting' | 'all'

/** What is special about one business; the frames beside this file do the rest. A row is one vehicle. */
export interface Business<Row> {
  /** What its lists open, and what they open for one that has gone back to its applicant. */
  screens: Record<Listing | 'returned', DetailScreen>
  /** What waits for the user, and all that the user may see. */
  lists: Record<Listing, List<Row>>
  standing: (row: Row) => Standing
  /** In the list of what waits, a returned one opens for its applicant alone. */
  keepsReturned?: true
  /** A unit that was picked for the filter is searched for at once; elsewhere it waits for "查询". */
  searchesPicked?: true
  card: (row: Row) => { lead: Lines; lines: Lines }
}

/** What a list tells the screen of one vehicle; its row travels beside it. `id` is the application's number. */
export interface RowKeys {
  id: Code
  taskId?: string
  processInstanceId?: string
  isFromQuery?: 1
}

type DetailScreen = {
  [Name in RouteName]: keyof RowKeys extends keyof QueryOf<Name>
    ? QueryOf<Name> extends RowKeys
      ? Name
      : never
    : never
}[RouteName]

export type List<Row> = (filter: Filter, page: number, size: number) => Promise<Reply<Page<Row>>>

export interface Standing {
  id: Code
  /** The number of its application. */
  number: Code
  task?: RowTask
  /** The user who applied, where the row tells. */
  applicant?: Code
  /** The same by their account, where it tells that instead. */
  account?: string
  /** As texts. */
  stage?: string
  progress?: string
}

/** Each business offers some of these, and gives them the names of its endpoints. */
export const noApplicationFilter = {
  number: '',
  orgId: '',
  orgName: '',
  status: '',
  statusName: '',
  startTime: '',
  endTime: '',
  carNo: '',
  vin: '',
  brand: '',
  nature: '',
  natureName: '',
  kind: '',
  kindName: '',
}
export type Filter = typeof noApplicationFilter

const choices = (texts: Record<string, string>, codes = Object.keys(texts)): Choice[] => [
  { text: '请选择单据状态', value: '' },
  ...codes.map((value) => ({ text: texts[value], value })),
]
export const stageChoices = choices(stageTexts)
export const progressChoices = choices(progressTexts)
/** Plates and passes end with their approval. */
export const approvalChoices = choices(progressTexts, ['2', '3', '1', '0'])

export const isReturned = ({ stage: text }: Standing) => text === stageTexts[stage.returned]

/** It waits for the user to correct it; a colleague's can only be read. */
export const awaitsCorrection = (standing: Standing) =>
  isReturned(standing) &&
  (!standing.applicant || isSame(standing.applicant, persistent.read('userId'))) &&
  (!standing.account || standing.account === persistent.read('username'))
