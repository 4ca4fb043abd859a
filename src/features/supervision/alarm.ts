/** An alarm as lists get it: something that a vehicle did and somebody should look into. */
export interface Alarm {
  /** The key of the alarm, and of what it comes from. */
  KEYID: string
  COMESOLARID: string
  CAR_NO: string
  unitName: string
  /** A code of the dictionary `alarmTypes`, and its text. */
  ALARM_TYPE: string
  alarmStr: string
  ALARM_DATE: string
  ALARM_DESC: string
  driver: string
  place: string
  /** "1" once it was handled. */
  STATUS: string | number
  ALARM_DEALDATE: string
  /** How many match the search; each row says so. One that says 0 stands for none. */
  TOTALLIST: number
}

/** What somebody did about an alarm. */
export interface Handling {
  alarm_dealdate: string
  alarm_dealconductor: string
  alarm_dealmark?: string
}

/** The alarms behind a figure of a report. */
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
