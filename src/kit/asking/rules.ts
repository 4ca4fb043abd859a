import { constant } from '../constant'

/** For the fields without which a form is not sent; blanks alone do not fill them. */
export const mustBeFilled = [{ required: true, formatter: (value: unknown) => String(value ?? '').trim() }]

export const mobileRules = [...mustBeFilled, { pattern: constant.mobileReg, message: '手机号码格式错误！' }]

const badMobile = '手机号格式不正确！'

/** The `fault` of a field with a mobile number. */
export const mobileFault = (text: string) => (/^1\d{10}$/.test(text) ? undefined : badMobile)
export const strictMobileFault = (text: string) => (constant.mobileReg.test(text) ? undefined : badMobile)
/** An empty one passes. */
export const givenMobileFault = (text: string) => (text ? mobileFault(text) : undefined)
