/** Yuan as they are typed or arrive. What is no number counts as 0. */
export type Amount = string | number | null | undefined

/** The digits of an amount as a whole number, and how many of them stand behind the point. */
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

/** Whole cents, halves up. Read from the decimal text, since 1.005 × 100 is less than 100.5 to a computer. */
export const cents = (amount: Amount) => Number(exactCents(amount))

/** Whole cents as yuan with two decimals. */
export function yuan(count: number | bigint) {
  const digits = String(count < 0 ? -count : count).padStart(3, '0')
  return `${count < 0 ? '-' : ''}${digits.slice(0, -2)}.${digits.slice(-2)}`
}

export const sum = (amounts: Amount[]) =>
  yuan(amounts.reduce<bigint>((all, one) => all + exactCents(one), 0n))

/** A price times a quantity, rounded once. */
export function product(price: Amount, quantity: Amount) {
  const [[one, places], [other, more]] = [decimal(price), decimal(quantity)]
  return yuan(toCents(one * other, places + more))
}

/** To the cent, without trailing zeros: 12.5, 0. */
export const plain = (amount: Amount) => yuan(exactCents(amount)).replace(/\.?0{1,2}$/, '')

const capitals = '零壹贰叁肆伍陆柒捌玖'

/** An amount in capital numerals, as it is written on a bill. */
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

/** The `fault` of an amount's field; an empty one passes. */
export function checkmoney(text: string) {
  if (!text) return undefined
  const [whole, part = ''] = text.split('.')
  if (!(Number(text) > 0)) return '请输入正确数值'
  if (part.length > 2) return '小数点后最多两位'
  if (whole.length > 10) return '最多10位数'
}
