import { type Code, partOf, pel } from '@/outside/backend'
import type { Decision } from '../approvalItems'
import { asPelUser, pelPage } from '../user'
import {
  applyType,
  type IssuedPass,
  type PassCar,
  type PassHead,
  type PassOpinion,
  type PassRecord,
} from './records'

export const filePasses = (head: PassHead, LIST: PassCar[]) =>
  asPelUser(({ GROUPNAME, user_id, AREACODE }) =>
    pel.post(`passCheck/${head.APPLYTYPE === applyType.new ? 'addPassCheck' : 'changePassCheck'}`, {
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

export const decidePass = (
  { ID, OLDAPPLYID, STATE, APPLYTYPE, APPLYLEVEL }: PassRecord,
  decision: Decision,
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

export const decidePasses = (records: PassRecord[], decision: Decision) =>
  asPelUser(({ user_id }) =>
    pel.post('passCheck/approvalPassCheckBatch', {
      ...decision,
      USERID: user_id,
      IDS: records.map(({ ID }) => ID),
    }),
  )

export const confirmPass = (
  { ID, OLDAPPLYID, STATE, LCSTATE, APPLYTYPE, APPLYLEVEL }: PassRecord,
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

export const readOpinions = (APPLYCARID: Code) =>
  partOf(
    pel.post<{ listData?: PassOpinion[] }>('passCheck/queryOpinionList', {
      APPLYCARID,
      url: 'passCheck/queryOpinionList',
    }),
    ({ listData }) => listData ?? [],
  )
