/*
 * Holds what the kinds of cost behind the older interface have in common: filter, list request,
 * deletion, driver lines and pictures. Requests for lists and deletions pass their fields through
 * `model`, while the attachment requests send plain names. A kind supplies its own path and, where
 * needed, extra filter or request fields.
 */
import { inOrderOnSearch, type RangeRule, requiredEndAfterStart } from '@/kit/asking/timeRules'
import type { Choice } from '@/kit/reading/dictionary'
import { asPage } from '@/kit/reading/pagedList'
import { phoneLine } from '@/kit/showing/lines'
import type { Query } from '@/outside/address'
import { get, mapBody, postForm } from '@/outside/backend'
import type { Search } from './search'

/** Fields that tolls and violations share. Both are stored behind the older interface. */
export interface OlderCost {
  ID: string
  CarID: string
  CarNo: string
  GroupID?: string
  GroupName?: string
  ValueCreateTime: string
  ValuePosition?: string
  DriverName?: string
  ConnectNumber?: string
}

/**
 * `as const` keeps each pair a tuple of label and value, so that the result can be spread into the
 * `lines` of a detail screen.
 */
export const driverLines = ({ DriverName, ConnectNumber }: OlderCost) =>
  [['驾驶员姓名：', DriverName], phoneLine('联系人手机号：', ConnectNumber)] as const

export const deletionAt = (path: string) => ({
  keyOf: ({ ID }: OlderCost) => ID,
  // `model` is defined further down, which works because it is first needed when `send` runs,
  // after the module has loaded.
  send: ({ ID }: OlderCost) => postForm(path, model({ ID })),
})

const defaultFilter = {
  carNo: '',
  startTime: '',
  endTime: '',
  carType: '',
  orgName: '',
  nature: '',
  driverName: '',
}
type Filter = typeof defaultFilter

export const olderSearch = <Own extends object>(own: Own): Search<Filter & Own> => ({
  defaultFilter: { ...defaultFilter, ...own },
  // Takes nothing from the query with which a screen is opened, so these lists start with the
  // default filter.
  presetIn: () => ({}),
  onReset: ({ clear }) => clear(),
})

/**
 * The second rule is asked only if the first finds no fault.
 */
export const daysInOrder: RangeRule = (...days) =>
  requiredEndAfterStart('申请')(...days) || inOrderOnSearch(...days)

/**
 * The value is the position in this list, from "0" for the first to "6" for the last. Reordering
 * or inserting an entry would change the codes that follow, so keep the order.
 */
export const natures: Choice[] = [
  '党政机关',
  '民主党派',
  '社会团体',
  '直属参公事业单位',
  '所属参公事业单位',
  '直属非参公事业单位',
  '所属非参公事业单位',
].map((text, digit) => ({ text, value: String(digit) }))

/** Adds the prefix `model.` to the field names, as the older interface expects it. */
export const model = (fields: Query): Query =>
  Object.fromEntries(Object.entries(fields).map(([name, value]) => [`model.${name}`, value]))

/**
 * Fields in `own` come last and replace common ones of the same name. The reply has rows and a
 * number of pages; the middle place of the result stays undefined.
 */
export const listOlder = <Row>(
  path: string,
  filter: Filter,
  PageIndex: number,
  PageSize: number,
  own?: Query,
) =>
  asPage(
    postForm<{ dataList: Row[]; pages: number }>(
      path,
      model({
        CarNo: filter.carNo,
        StartDate: filter.startTime,
        EndDate: filter.endTime,
        CarType: filter.carType,
        GroupName: filter.orgName,
        InstitutionalNature: filter.nature,
        DriverName: filter.driverName,
        PageIndex,
        PageSize,
        ...own,
      }),
    ),
    ({ dataList, pages }) => [dataList, undefined, pages],
  )

/** A vehicle type. */
export interface Model {
  MODEL_ID: string
  MODEL_NAME: string
}

export const fetchModels = () =>
  get<{ data: Model[] }>('/CarManage/QueryCarModel', {
    // Judges the reply by its content: an empty list of models is a success, a reply without a
    // list is not.
    success: (body) => Array.isArray((body as { data?: Model[] }).data),
  })

export interface Attachment {
  /**
   * `readPicture` considers only paths that end in lower-case .jpg, .jpeg or .png, and takes the
   * last one in the order of the reply.
   */
  AttachmentPath: string
}

/** Returns the path of a record's newest picture, or an empty string. */
export const readPicture = (FileID: string) =>
  mapBody(
    postForm<{ dataList?: Attachment[] | null }>('AttachmentCarManage/GetDocDownLoadList.aspx', {
      FileID,
      pageIndex: 0,
      pageSize: 1000,
    }),
    ({ dataList }) =>
      (dataList ?? [])
        .map(({ AttachmentPath }) => AttachmentPath)
        .findLast((path) => /\.(jpe?g|png)$/.test(path)) ?? '',
  )

/**
 * Sends only a path, so the picture must have been stored before. The record's id also serves as
 * the title.
 */
export const attachPicture = (FileID: string, AttachmentPath: string) =>
  postForm('AttachmentCarManage/AddAttachmentCarManage.aspx', {
    FileID,
    AttachmentTitle: FileID,
    AttachmentPath,
  })
