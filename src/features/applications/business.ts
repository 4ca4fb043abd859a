import type { Choice } from '@/kit/reading/dictionary'
import type { Page } from '@/kit/reading/pagedList'
import type { Lines } from '@/kit/showing/lines'
import { type Code, isSame, type Reply } from '@/outside/backend'
import { persistent } from '@/outside/storage'
import type { QueryOf, RouteName } from '@/shell/navigation'
import type { RowTask } from './records'
import { progressTexts, stage, stageTexts } from './stages'

export type Listing = 'waiting' | 'all'

/** Describes one business for the components in `frames/`. A row is one vehicle. */
export interface Business<Row> {
  /** Screens that the lists open. `returned` is the form for correcting a returned application. */
  screens: Record<Listing | 'returned', DetailScreen>
  /** `waiting` contains the user's tasks, `all` contains all vehicles that the user may see. */
  lists: Record<Listing, List<Row>>
  standing: (row: Row) => Standing
  /** In the list `waiting`, only the applicant can open a returned application. */
  keepsReturned?: true
  /** Searches as soon as a unit is picked. Otherwise the user has to tap "查询". */
  searchesPicked?: true
  card: (row: Row) => { lead: Lines; lines: Lines }
}

/** Query of a detail screen. `id` is the application number. The list also passes the whole row. */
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
  /** Application number. */
  number: Code
  task?: RowTask
  /** User id of the applicant, if the row contains it. */
  applicant?: Code
  /** Account name of the applicant, if the row contains it instead of the user id. */
  account?: string
  /** `stage` and `progress` are labels, not codes. */
  stage?: string
  progress?: string
}

/** Fields of all filters. Each business uses some of them, and maps them to the names of its endpoints. */
export const defaultApplicationFilter = {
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
export type Filter = typeof defaultApplicationFilter

const choices = (texts: Record<string, string>, codes = Object.keys(texts)): Choice[] => [
  { text: '请选择单据状态', value: '' },
  ...codes.map((value) => ({ text: texts[value], value })),
]
export const stageChoices = choices(stageTexts)
export const progressChoices = choices(progressTexts)
/** Filter choices for plates and passes, which have no steps after the approval. */
export const approvalChoices = choices(progressTexts, ['2', '3', '1', '0'])

export const isReturned = ({ stage: text }: Standing) => text === stageTexts[stage.returned]

/** True if the user has to correct the application. Colleagues of the applicant can only read it. */
export const awaitsCorrection = (standing: Standing) =>
  isReturned(standing) &&
  (!standing.applicant || isSame(standing.applicant, persistent.read('userId'))) &&
  (!standing.account || standing.account === persistent.read('username'))
