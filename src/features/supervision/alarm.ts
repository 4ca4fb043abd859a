/** A row of the alarm list. An alarm reports an irregular use of a vehicle, which a user should check. */
export interface Alarm {
  /** `KEYID` identifies the alarm, `COMESOLARID` the record that caused the alarm. */
  KEYID: string
  COMESOLARID: string
  CAR_NO: string
  unitName: string
  /** A code of the dictionary `alarmTypes`. `alarmStr` is the label of this code. */
  ALARM_TYPE: string
  alarmStr: string
  ALARM_DATE: string
  ALARM_DESC: string
  driver: string
  place: string
  /** "0" for an open alarm, "1" for a handled one. */
  STATUS: string | number
  ALARM_DEALDATE: string
  /** Total number of search results, repeated in each row. If it is 0, the row is a placeholder. */
  TOTALLIST: number
}

/** How and by whom an alarm was handled. */
export interface Handling {
  alarm_dealdate: string
  alarm_dealconductor: string
  alarm_dealmark?: string
}

/** Query with which a report opens `alarmList`, to show the alarms that the report has counted. */
export interface AlarmQuery {
  carId?: string
  carNo?: string
  ALARM_TYPE?: string
  orgId?: string
  orgName?: string
  /** "YYYY-MM-DD". */
  startTime?: string
  endTime?: string
}

export const alarmStatuses = [
  { text: '全部', value: '' },
  { text: '未处理', value: '0' },
  { text: '已处理', value: '1' },
]

export const isOpen = ({ STATUS }: Alarm) => String(STATUS) === '0'
