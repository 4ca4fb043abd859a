// The platform uses the province's time zone, whatever the time zone of this machine.
process.env.TZ = 'Asia/Shanghai'

const two = (number: number) => String(number).padStart(2, '0')

/** Formats a time as in the records: "YYYY-MM-DD HH:mm:ss". */
export function formatTime(time: Date) {
  const day = [time.getFullYear(), two(time.getMonth() + 1), two(time.getDate())].join('-')
  return `${day} ${[time.getHours(), time.getMinutes(), time.getSeconds()].map(two).join(':')}`
}

/** True for an existing time in the format of the records. */
export const isTime = (text: string) => formatTime(new Date(text)) === text

/** The latest time that a form accepts as past: five minutes from now, as the clocks of phones differ. */
export const latestPastTime = ({ now }: { now: () => Date }) =>
  formatTime(new Date(now().getTime() + 5 * 60_000))
