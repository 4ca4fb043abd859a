/*
 * Loads pass applications for the list screens, shows them as cards and finds the chosen record
 * again on the next screen. `usePassList` joins the filter with the user's data for each page it
 * loads.
 */
import { useSearchList } from '@/kit/reading/searchList'
import type { Card } from '@/kit/showing/lines'
import { handedRecords, parseRecords } from '@/shell/navigation'
import { pelPage } from '../user'
import { dayShown } from '../vehicles'
import type { PelPassRecord } from './records'

const defaultFilter = { number: '', carNo: '', startTime: '', endTime: '', orgName: '', status: '' }
export type PassFilter = typeof defaultFilter

/** A list of pass applications with a filter. `status` is the request parameter for the status. */
export const usePassList = (operation: string, status: 'STATE' | 'LCSTATE') =>
  useSearchList<PelPassRecord, PassFilter>({
    defaultFilter,
    pickers: ['groupTreeChooseList'],
    wait: 1000,
    refused: '',
    // The computed key sends the status under one name only: with "LCSTATE", the request has no
    // `STATE`. Empty dates become null, while other empty filters stay empty strings.
    load: (filter, page, size) =>
      pelPage(
        `passCheck/${operation}`,
        (user) => ({
          USERID: user.user_id,
          areaCode: user.AREACODE,
          SELFNAME: user.GROUPNAME,
          ROLEID: user.role_id,
          groupName: filter.orgName,
          ID: filter.number,
          CARNO: filter.carNo,
          [status]: filter.status,
          STARTDATE: filter.startTime || null,
          ENDDATE: filter.endTime || null,
        }),
        page,
        size,
        { keepsNulls: true },
      ),
  })

/**
 * The caller supplies the text for `status`, since the record has only codes for it.
 */
export const cardOf = (pass: PelPassRecord, status: string): Card => ({
  lead: [['', pass.CARNO]],
  status,
  lines: [
    ['车辆所有人', pass.CAROWNER],
    ['使用人及职务', pass.CARUSER],
    ['品牌型号', pass.BRAND],
    ['车辆类型', pass.CARTYPE],
    ['申请时间', dayShown(pass.APPLYDATE)],
  ],
  serial: ['申请单号', pass.ID],
})

/**
 * `String` lets the number 0 and the text "0" both count as new. A missing type becomes
 * "undefined" and does not count.
 */
export const isNew = ({ APPLYTYPE }: PelPassRecord) => ['0', ''].includes(String(APPLYTYPE))

/** Returns the record that the list passed to this screen, or the one in the URL's query. */
export const handedPass = (text?: string) =>
  handedRecords<{ data: PelPassRecord }>().data ?? parseRecords<PelPassRecord>(text)
