import { constant } from '../constant'

/** Vant's `rules` for a required field. Spaces alone don't count as a value. */
export const mustBeFilled = [{ required: true, formatter: (value: unknown) => String(value ?? '').trim() }]

export const mobileRules = [...mustBeFilled, { pattern: constant.mobileReg, message: '手机号码格式错误！' }]

const badMobile = '手机号格式不正确！'

/** Returns the error of a mobile number, for the prop `fault` of `TextField`. */
export const mobileFault = (text: string) => (/^1\d{10}$/.test(text) ? undefined : badMobile)
export const strictMobileFault = (text: string) => (constant.mobileReg.test(text) ? undefined : badMobile)
/** Like `mobileFault`, but an empty field is valid. */
export const givenMobileFault = (text: string) => (text ? mobileFault(text) : undefined)
