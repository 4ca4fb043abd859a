/*
 * Describes annual inspections for the shared cost screens and handles the documents that belong
 * to them. The cost itself is searched, entered and deleted through the `inspection` description.
 * Its documents have their own calls, `listFiles`, `addFile` and `deleteFile`, which work with ids
 * and are not part of that description.
 */
import { asPage } from '@/kit/reading/pagedList'
import { closeAndSearch } from '@/kit/reading/searchList'
import { get, post, removeWithBody, uploadTo } from '@/outside/backend'
import { code0 } from '@/outside/success'
import { badFee } from '../checks'
import { costKind, type Entered, termDay } from '../costKind'
import { costsByTwoDays } from '../search'

/** Cost of an annual inspection, with the period of its validity. */
export interface InspectionCost {
  infoId: string
  areaCode: string
  carNo: string
  carNoColorName?: string
  unitName?: string
  inspectionPrice: string
  inspectionValidityStarttime: string
  inspectionValidityEndtime?: string
}

export const inspection = costKind<InspectionCost>()({
  title: '年检费用',

  list: {
    // The spread comes first, so the pickers and `onAnswer` given here replace any that
    // `costsByTwoDays` sets.
    search: () => ({
      ...costsByTwoDays({}),
      pickers: ['carTreeSelect', 'deptSelect'],
      onAnswer: closeAndSearch,
    }),
    // The chosen department is renamed for the endpoint. `carModel` and `institutionalnature` have
    // no input here and are sent blank.
    load({ carNo, startTime, endTime, orgName, orgId }, pageNum, pageSize) {
      const unit = { departmentName: orgName, departmentId: orgId, institutionalnature: '' }
      const query = { carNo, startTime, endTime, carModel: '', ...unit, pageNum, pageSize }
      return asPage(get('/api/talAnnualInspection/getDataList', { query }))
    },
    lines: (row) => [
      ['车牌号', row.carNo],
      ['年检费用(元)', row.inspectionPrice],
      ['单位名称', row.unitName],
      ['年检起始时间', termDay(row.inspectionValidityStarttime)],
      ['年检到期时间', termDay(row.inspectionValidityEndtime)],
    ],
  },

  detail: {
    screen: 'inspectionCostDetail',
    title: '年检费用信息',
    lines: (row) => [
      ['车牌号：', row.carNo],
      ['年检费用(元)：', row.inspectionPrice],
      ['使用部门：', row.unitName],
      ['车牌颜色：', row.carNoColorName],
      ['年检起始日期：', termDay(row.inspectionValidityStarttime)],
      ['年检到期日期：', termDay(row.inspectionValidityEndtime)],
    ],
  },

  form: {
    screen: 'inspectionCostAdd',
    blank: { inspectionPrice: '', inspectionValidityStarttime: '', inspectionValidityEndtime: '' },
    // Only the price is checked here. It has to be a number above 0, so "0" and "abc" both fail.
    checks: ({ inspectionPrice }) => [badFee(inspectionPrice, '年检费用(元)')],
    // Takes just four values from the card and renames two: `platecolor` becomes `carNoColor` and
    // `orgId` becomes `departmentId`.
    send: (form, { carId, carNo, platecolor: carNoColor, orgId: departmentId }) =>
      post('/api/talAnnualInspection/insertOneRecord', { carId, carNo, carNoColor, departmentId, ...form }),
  },

  deletion: {
    keyOf: (row) => row.infoId,
    // The request needs the row's `areaCode` besides its id, so a list row without it can't be
    // deleted properly.
    send: ({ areaCode, infoId }) =>
      removeWithBody('/api/talAnnualInspection/deleteOneRecord', { areaCode, infoId }),
    done: '删除成功',
  },
})

export type NewInspectionCost = Entered<typeof inspection>

/** A document of an inspection. */
export interface InspectionFile {
  id: string
  annexName: string
  createName: string
  createTime: string
}

/**
 * Returns one page of the documents of the inspection with this `infoId`.
 */
export const listFiles = (infoId: string, pageNum: number, pageSize: number) =>
  asPage<InspectionFile>(
    get('/api/talAnnualInspection/getFileList', { query: { infoId, pageNum, pageSize } }),
  )

/**
 * This GET changes data, so it must not be called like a plain read. Its reply is judged by
 * `code0`, as in `addFile`.
 */
export const deleteFile = (fileId: string) =>
  get('/api/talAnnualInspection/deleteFileRecord', { query: { fileId }, success: code0 })

/**
 * The name to be stored is passed separately from the file and may differ from `file.name`.
 */
export const addFile = (inspectionId: string, annexName: string, file: File) =>
  uploadTo('/api/talAnnualInspection/uploadFile', file, {
    query: { inspectionId, annexName },
    success: code0,
  })
