// The province has one clock, whatever that of this machine says.
process.env.TZ = 'Asia/Shanghai'

const two = (number: number) => String(number).padStart(2, '0')

/** A time as it stands in records: "YYYY-MM-DD HH:mm:ss". */
export function written(time: Date) {
  const day = [time.getFullYear(), two(time.getMonth() + 1), two(time.getDate())].join('-')
  return `${day} ${[time.getHours(), time.getMinutes(), time.getSeconds()].map(two).join(':')}`
}

/** Whether a text is a time as records have it, and one that the calendar has. */
export const isTime = (text: string) => written(new Date(text)) === text

/** The clocks of phones differ, and a return is later than the end that may just have been entered. */
export const soon = ({ now }: { now: () => Date }) => written(new Date(now().getTime() + 5 * 60_000))
