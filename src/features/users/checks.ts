// Checks for the user form. Each function returns an error message, or `undefined` for valid input.

const usernameText = '用户名必须以字母开头，长度允许在16个字节以内，允许字母数字下划线！'
const passwordText = '密码过于简单,必须至少包含一个字母、数字、特殊符号并且长度在8位以上！'

export const usernameFault = (text: string) =>
  /^[A-Za-z][A-Za-z\d_]{0,15}$/.test(text) ? undefined : usernameText

/** Requires a special character that isn't the first one, with only ASCII characters before it. */
export const passwordFault = (text: string) =>
  /^(?=.*[A-Za-z])(?=.*\d)(?=[!-~]+[^A-Za-z\d]).{8,20}$/.test(text) ? undefined : passwordText

export const emailFault = (text: string) =>
  /[A-Za-z\d]+@[A-Za-z\d]+\.[A-Za-z\d]+/.test(text) ? undefined : '邮箱格式不正确！'
