import type { Fault } from '@/kit/asking/faults'
import {
  carEntries,
  type CarEntry,
  headEntries,
  type HeadEntry,
  type IssuedPass,
  type PassCar,
  pelApplyType,
  type PelPassHead,
} from './records'

const empty = <Entry extends string>(entries: Record<Entry, unknown>) =>
  Object.fromEntries(Object.keys(entries).map((name) => [name, ''])) as Record<Entry, string>

export const newCar = (): PassCar => ({ ...empty(carEntries), DISCHARGE: '' })

/** Prepares the change of an issued pass: keeps its number, and empties the vehicle's data for new input. */
export const changeOf = ({ ID, CORRCARD, CARNO }: IssuedPass): PassCar => ({
  CORRCARD,
  CARNOCHANGE: CARNO,
  OLDAPPLYID: ID,
  ...newCar(),
})

/** `cars` has one list per application type, so that switching the type loses no input. */
export const newPelPass = () => ({
  head: {
    ...empty(headEntries),
    APPLYTYPE: pelApplyType.new,
    APPLYREASON: '',
    FILE: '',
    FILETABLE: '',
  } as PelPassHead,
  fileNames: { FILE: '', FILETABLE: '' },
  cars: { [pelApplyType.new]: [newCar()], [pelApplyType.change]: [] } as Record<string, PassCar[]>,
})

/** The green plates of electric and hybrid vehicles have one more character. */
const plate =
  /^[京津沪渝冀豫云辽黑湘皖鲁新苏浙赣鄂桂甘晋蒙陕吉闽贵粤青藏川宁琼使领A-Z][A-Z][A-Z0-9]{4,5}[A-Z0-9挂学警港澳]$/
export const plateFault = (text: string) => (plate.test(text) ? undefined : '请填写正确的车牌号！')

const special = /[!#$&'()*,./:;<=>?@[\]^`{|}~！￥…（）—【】‘；：”“。，、？]/
const hasSpecial = (text: string) => special.test(text)

export const isPhone = (name: HeadEntry) => name.endsWith('PHONE')

/** Checks a completely filled form for values that the server would refuse. */
export function pelPassFault(head: PelPassHead, cars: PassCar[]): Fault | undefined {
  if (!cars.length) return ['车辆信息不能为空！', '车辆信息']
  for (const [row, car] of cars.entries()) {
    const fault = plateFault(car.CARNO)
    if (fault) return [fault, carEntries.CARNO[0], row]
    const name = (Object.keys(carEntries) as CarEntry[]).find((name) => hasSpecial(car[name]))
    if (name) return ['请不要输入特殊字符！', carEntries[name][0], row]
  }
  const name = (Object.keys(headEntries) as HeadEntry[]).find(
    (name) => !isPhone(name) && name !== 'FAX' && hasSpecial(head[name]),
  )
  if (name) return ['请不要输入特殊字符！', headEntries[name][0]]
  if (hasSpecial(head.APPLYREASON)) return ['请不要输入特殊字符！', '申请事由：']
  return undefined
}
