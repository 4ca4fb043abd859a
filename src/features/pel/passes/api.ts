/*
 * Files, decides and confirms pass applications and reads issued passes and opinions. The writes
 * run inside `asPelUser`, which supplies the user's id, so callers pass only the application data
 * and what the user entered.
 */
import { type Code, mapBody, pel } from '@/outside/backend'
import type { ItemDecision } from '../approvalItems'
import { asPelUser, pelPage } from '../user'
import {
  type IssuedPass,
  type PassCar,
  type PassOpinion,
  pelApplyType,
  type PelPassHead,
  type PelPassRecord,
} from './records'

/**
 * Only the type "0" goes to `addPassCheck`; every other value is filed as a change.
 */
export const filePelPasses = (head: PelPassHead, LIST: PassCar[]) =>
  asPelUser(({ GROUPNAME, user_id, AREACODE }) =>
    pel.post(`passCheck/${head.APPLYTYPE === pelApplyType.new ? 'addPassCheck' : 'changePassCheck'}`, {
      ...head,
      GROUPNAME,
      USERID: user_id,
      areaCode: AREACODE,
      LIST,
    }),
  )

export const listIssued = (CORRCARD: string, page: number, size: number) =>
  pelPage<IssuedPass>(
    'passCheck/queryCorrCareList',
    ({ GROUPNAME, AREACODE }) => ({ SELFNAME: GROUPNAME, areaCode: AREACODE, CORRCARD }),
    page,
    size,
  )

/**
 * The fields are picked by name, so the rest of the record is not sent back.
 */
export const decidePass = (
  { ID, OLDAPPLYID, STATE, APPLYTYPE, APPLYLEVEL }: PelPassRecord,
  decision: ItemDecision,
) =>
  asPelUser(({ user_id }) =>
    pel.post('passCheck/approvalPassCheck', {
      ID,
      USERID: user_id,
      OLDAPPLYID,
      ...decision,
      STATE,
      APPLYTYPE,
      APPLYLEVEL,
    }),
  )

/**
 * One result and opinion apply to all records, of which only the ids are sent.
 */
export const decidePasses = (records: PelPassRecord[], decision: ItemDecision) =>
  asPelUser(({ user_id }) =>
    pel.post('passCheck/approvalPassCheckBatch', {
      ...decision,
      USERID: user_id,
      IDS: records.map(({ ID }) => ID),
    }),
  )

/**
 * `CORRCARD` comes from the argument alone. A number that the record already has is not used, so
 * the caller must pass it.
 */
export const confirmPass = (
  { ID, OLDAPPLYID, STATE, LCSTATE, APPLYTYPE, APPLYLEVEL }: PelPassRecord,
  CORRCARD?: string,
) =>
  asPelUser(({ user_id }) =>
    pel.post('passCheck/confirmPassCheck', {
      ID,
      USERID: user_id,
      OLDAPPLYID,
      STATE,
      LCSTATE,
      APPLYTYPE,
      APPLYLEVEL,
      CORRCARD,
    }),
  )

/**
 * A reply without `listData` gives an empty list.
 */
export const readOpinions = (APPLYCARID: Code) =>
  mapBody(
    pel.post<{ listData?: PassOpinion[] }>('passCheck/queryOpinionList', {
      APPLYCARID,
      url: 'passCheck/queryOpinionList',
    }),
    ({ listData }) => listData ?? [],
  )
