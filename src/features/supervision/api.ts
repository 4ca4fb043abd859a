import dayjs from 'dayjs'
import { publicFun } from '@/kit/publicFun'
import { asPage, type Listed } from '@/kit/reading/pagedList'
import { type Query, withoutEmpty } from '@/outside/address'
import { type Code, get, isSame, mapBody, post, remove, uploadTo } from '@/outside/backend'
import { code0, code200, dataOrCode, dataWithAnyCode, status200 } from '@/outside/success'
import type { Alarm, Handling } from './alarm'
import type { Check } from './check'
import type { VehicleBeyondEstablishment, VehicleBeyondStandard } from './exceeding'
import type { HotlineReport } from './hotline'
import type { Photo, Violation } from './violation'

export const listAlarms = (filter: Query, page: number, pagesize: number) => {
  const body = { ...withoutEmpty(filter), pagenum: page + 1, pagesize }
  return asPage(post<Alarm[]>('/api/getAlarmCountByPage', body, { keepsNulls: true }), (rows) => {
    const total = rows[0]?.TOTALLIST
    return [isSame(total, 0) ? [] : rows, total]
  })
}

const keysOf = ({ COMESOLARID, ALARM_TYPE, ALARM_DATE, ALARM_DEALDATE, KEYID }: Alarm) => ({
  comesolarid: COMESOLARID,
  alarmtype: ALARM_TYPE,
  alarmdate: ALARM_DATE,
  alarmdealdate: ALARM_DEALDATE,
  keyid: KEYID,
})
/** Returns a unique key for an alarm. `KEYID` alone may be missing, or the same for several alarms. */
export const alarmKey = (alarm: Alarm) => JSON.stringify(keysOf(alarm))

/** Reads how an alarm was handled. The body is `undefined` for an open alarm. */
export const readHandling = (alarm: Alarm) =>
  mapBody(
    post<Handling[]>('/api/getAlarmTreatObdsList', keysOf(alarm)),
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

/** Reads a server setting: one string that contains the labels of all alarm types in use. */
export const readAlarmTypesInUse = () =>
  mapBody(
    get<{ data?: { sValue: string }[] }>('/api/talSettingssByCriteria', {
      query: { 'moduleName.contains': '异常告警类型' },
    }),
    ({ data }) => data?.[0]?.sValue ?? '',
  )

const listExceeding =
  <Row>(path: string, about: Query = {}) =>
  (filter: Query, page: number, pageSize: number) =>
    asPage(
      get<{ data?: { carList?: Row[]; totalSize?: number } }>(path, {
        query: { ...filter, ...about, pageNum: page + 1, pageSize },
        success: code0,
      }),
      ({ data }) => [data?.carList, data?.totalSize],
    )

export const listBeyondEstablishment = listExceeding<VehicleBeyondEstablishment>('/api/getCarList', {
  isStaffing: 1,
})
export const listBeyondStandard = listExceeding<VehicleBeyondStandard>('/api/getOverStandardList')

export const listViolations = (filter: Query, page: number, pageSize: number) => {
  const query = { ...withoutEmpty(filter), pageNum: page + 1, pageSize }
  return asPage(get<Listed<Violation>>('/api/getViolationList', { query, success: dataWithAnyCode }))
}

export const addViolation = (violation: Omit<Violation, 'id'>) => post('/api/createTalViolations', violation)

export const listPhotos = (violationId: Code) =>
  mapBody(
    get<{ data: Photo[] }>('/api/talViolationAnnexsList', {
      query: { 'violationId.equals': violationId, 'deleteflag.equals': 1 },
      success: dataWithAnyCode,
    }),
    ({ data }) => data,
  )

export const addPhoto = (violationId: Code, file: File, progress: (percent: number) => void) =>
  mapBody(
    uploadTo<unknown>('/api/uploadViolationAnnex', file, {
      query: { violationId, addressUrl: 'SpecialMissionUrl' },
      progress,
    }),
    () => ({ data: { fileUrl: '', fileName: file.name } }),
  )

export const deletePhoto = ({ id }: Photo) =>
  post('/api/deleteTalViolationAnnexs', undefined, { query: { id }, success: status200 })

export const listHotlineReports = (filter: Query, page: number, pageSize: number) =>
  asPage(
    get<Listed<HotlineReport>>('/api/getCarSupervisionList', {
      query: { pageNum: page + 1, pageSize, ...withoutEmpty(filter) },
      keepsNulls: true,
    }),
  )

export const addHotlineReport = (report: object) => post('/api/insertCarSupervisionRecord', report)

export const changeHotlineReport = (report: object) =>
  post('/api/updateCarSupervisionRecords', report, { success: code200 })

export const deleteHotlineReport = ({ id }: HotlineReport) =>
  remove('/api/deleteCarSupervisionRecord', { query: { id } })

const local = (time: string) => time && publicFun.dateFormat('YYYY-mm-dd HH:MM:SS', time)

export const listChecks = (filter: Query, pageNum: number, pageSize: number) =>
  asPage(
    post<Listed<Check>>(
      '/api/inspectionInfoManage/query',
      { ...filter, pageNum, pageSize, isExport: 0 },
      { success: dataOrCode, keepsNulls: true },
    ),
    ({ data, totalSize }) => [
      data?.map((check) => ({
        ...check,
        happenTimeString: local(check.happenTime),
        dealTimeString: local(check.dealTime),
      })),
      totalSize,
    ],
  )

/** Converts the times of a check from local time to UTC, without milliseconds. */
const sent = <Times extends Pick<Check, 'happenTime' | 'dealTime'>>(check: Times) => {
  const atGreenwich = (time: string) => dayjs(time).toISOString().replace(/\.\d+/, '')
  return { ...check, happenTime: atGreenwich(check.happenTime), dealTime: atGreenwich(check.dealTime) }
}

export const addCheck = (check: Omit<Check, 'id'>) => post('/api/inspectionInfoManage/add', [sent(check)])

export const changeCheck = (check: Check) =>
  post('/api/inspectionInfoManage/update', {
    ...sent(check),
    happenTimeString: check.happenTime,
    dealTimeString: check.dealTime,
  })

export const deleteCheck = (check: Check) => post('/api/inspectionInfoManage/del', check)
