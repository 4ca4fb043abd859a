import { asPage, type Listed } from '@/kit/pagedList'
import { filled, type Query } from '@/outside/address'
import { type Code, get, partOf, post, uploadTo } from '@/outside/backend'
import { code200, dataPresent, status200 } from '@/outside/success'
import type { Alarm, Handling } from './alarm'
import type { Photo, Violation } from './violation'

export const listAlarms = (filter: Query, page: number, pagesize: number) => {
  const body = { ...filled(filter), pagenum: page + 1, pagesize }
  return asPage(post<Alarm[]>('/api/getAlarmCountByPage', body), (rows) => [rows, rows[0]?.TOTALLIST])
}

const keysOf = ({ COMESOLARID, ALARM_TYPE, ALARM_DATE, KEYID }: Alarm) => ({
  comesolarid: COMESOLARID,
  alarmtype: ALARM_TYPE,
  alarmdate: ALARM_DATE,
  keyid: KEYID,
})

/** Nothing while the alarm is open. */
export const readHandling = (alarm: Alarm) =>
  partOf(
    post<Handling[]>('/api/getAlarmTreatObdsList', {
      ...keysOf(alarm),
      alarmdealdate: alarm.ALARM_DEALDATE,
    }),
    ([handling]): Handling | undefined => handling,
  )

export const handleAlarm = (alarm: Alarm, handling: Handling) =>
  post(
    '/api/alarmMsgDeal',
    {
      ...keysOf(alarm),
      alarmdealdate: handling.alarm_dealdate,
      alarmconductor: handling.alarm_dealconductor,
      alarmdealmark: handling.alarm_dealmark,
    },
    { success: code200 },
  )

/** A text that names the types of alarms which are in use. */
export const readAlarmTypesInUse = () =>
  partOf(
    get<{ data?: { sValue: string }[] }>('/api/talSettingssByCriteria', {
      query: { 'moduleName.contains': '异常告警类型' },
    }),
    ({ data }) => data?.[0]?.sValue ?? '',
  )

export const listViolations = (filter: Query, page: number, pageSize: number) => {
  const query = { ...filled(filter), pageNum: page + 1, pageSize }
  return asPage(get<Listed<Violation>>('/api/getViolationList', { query, success: dataPresent }))
}

export const addViolation = (violation: Omit<Violation, 'id'>) => post('/api/createTalViolations', violation)

export const listPhotos = (violationId: Code) =>
  partOf(
    get<{ data: Photo[] }>('/api/talViolationAnnexsList', {
      query: { 'violationId.equals': violationId, 'deleteflag.equals': 1 },
      success: dataPresent,
    }),
    ({ data }) => data,
  )

export const addPhoto = (violationId: Code, file: File, progress: (percent: number) => void) =>
  partOf(
    uploadTo<unknown>('/api/uploadViolationAnnex', file, {
      query: { violationId, addressUrl: 'SpecialMissionUrl' },
      progress,
    }),
    () => ({ data: { fileUrl: '', fileName: file.name } }),
  )

export const deletePhoto = ({ id }: Photo) =>
  post('/api/deleteTalViolationAnnexs', undefined, { query: { id }, success: status200 })
