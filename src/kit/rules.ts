import { constant } from './constant'

/** For the fields without which a form is not sent; blanks alone do not fill them. */
export const mustBeFilled = [{ required: true, formatter: (value: unknown) => String(value ?? '').trim() }]

export const mobileRules = [...mustBeFilled, { pattern: constant.mobileReg, message: '手机号码格式错误！' }]
