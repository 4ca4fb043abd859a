/** Yuan, as users type them or servers send them. An invalid amount counts as 0. */
export type Amount = string | number | null | undefined

/** Splits an amount into its digits and its number of decimal places: "12.5" becomes `[125n, 1]`. */
function decimal(amount: Amount): [digits: bigint, places: number] {
  const [, sign, whole, part = '', power = 0] =
    /^([+-]?)(\d*)(?:\.(\d*))?(?:e([+-]?\d{1,2}))?$/.exec(String(amount ?? '').trim()) ?? []
  return whole || part ? [BigInt(sign + whole + part), part.length - Number(power)] : [0n, 0]
}

function toCents(digits: bigint, places: number) {
  if (places <= 2) return digits * 10n ** BigInt(2 - places)
  const cent = 10n ** BigInt(places - 2)
  return (digits + (digits < 0n ? -cent : cent) / 2n) / cent
}

const exactCents = (amount: Amount) => toCents(...decimal(amount))

/** Converts yuan to rounded cents. Avoids floating point, in which 1.005 * 100 is less than 100.5. */
export const cents = (amount: Amount) => Number(exactCents(amount))

/** Formats cents as yuan with two decimals. */
export function yuan(count: number | bigint) {
  const digits = String(count < 0 ? -count : count).padStart(3, '0')
  return `${count < 0 ? '-' : ''}${digits.slice(0, -2)}.${digits.slice(-2)}`
}

export const sum = (amounts: Amount[]) =>
  yuan(amounts.reduce<bigint>((all, one) => all + exactCents(one), 0n))

/** Multiplies a price by a quantity. Only the result is rounded to cents. */
export function product(price: Amount, quantity: Amount) {
  const [[one, places], [other, more]] = [decimal(price), decimal(quantity)]
  return yuan(toCents(one * other, places + more))
}

/** Rounds to cents and drops trailing zeros: "12.50" becomes "12.5". */
export const plain = (amount: Amount) => yuan(exactCents(amount)).replace(/\.?0{1,2}$/, '')

const capitals = '零壹贰叁肆伍陆柒捌玖'

/** Writes an amount in Chinese capital numerals, as on a bill. */
export function smallToBig(amount: Amount) {
  const [whole, part] = yuan(exactCents(amount)).split('.')
  if (whole.length > 15) return '超出最大处理数字'
  let text = ''
  for (const [index, digit] of [...whole].entries()) {
    const place = whole.length - 1 - index
    if (+digit)
      text += (whole[index - 1] === '0' ? '零' : '') + capitals[+digit] + ' 拾佰仟'[place % 4].trim()
    if (place % 4 === 0 && +whole.slice(Math.max(0, index - 3), index + 1))
      text += ' 万亿兆'[place / 4].trim()
  }
  const small = [...part].map((digit, index) => (+digit ? capitals[+digit] + '角分'[index] : '')).join('')
  return small ? (text && `${text}元`) + small : `${text || '零'}元整`
}

/** Returns the error of an amount field, for the prop `fault` of `TextField`. An empty field is valid. */
export function checkmoney(text: string) {
  if (!text) return undefined
  const [whole, part = ''] = text.split('.')
  if (!(Number(text) > 0)) return '请输入正确数值'
  if (part.length > 2) return '小数点后最多两位'
  if (whole.length > 10) return '最多10位数'
}
