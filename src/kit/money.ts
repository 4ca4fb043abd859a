/** Yuan as they are typed or arrive. What is no number counts as 0. */
export type Amount = string | number | null | undefined

/** The digits of an amount as a whole number, and how many of them stand behind the point. */
function decimal(amount: Amount): [digits: bigint, places: number] {
  const [, sign, whole, part = '', power = 0] =
    /^([+-]?)(\d*)(?:\.(\d*))?(?:e([+-]?\d{1,2}))?$/.exec(String(amount ?? '').trim()) ?? []
  return whole || part ? [BigInt(sign + whole + part), part.length - Number(power)] : [0n, 0]
}

function toCents(digits: bigint, places: number) {
  if (places <= 2) return Number(digits * 10n ** BigInt(2 - places))
  const cent = 10n ** BigInt(places - 2)
  return Number((digits + (digits < 0n ? -cent : cent) / 2n) / cent)
}

/** Whole cents, halves up. Read from the decimal text, since 1.005 × 100 is less than 100.5 to a computer. */
export const cents = (amount: Amount) => toCents(...decimal(amount))

/** Whole cents as yuan with two decimals. */
export function yuan(count: number) {
  const digits = String(Math.abs(count)).padStart(3, '0')
  return `${count < 0 ? '-' : ''}${digits.slice(0, -2)}.${digits.slice(-2)}`
}

export const sum = (amounts: Amount[]) => yuan(amounts.reduce<number>((all, one) => all + cents(one), 0))

/** A price times a quantity, rounded once. */
export function product(price: Amount, quantity: Amount) {
  const [[one, places], [other, more]] = [decimal(price), decimal(quantity)]
  return yuan(toCents(one * other, places + more))
}

/** The `fault` of an amount's field; an empty one passes. */
export function checkmoney(text: string) {
  if (!text) return undefined
  const [whole, part = ''] = text.split('.')
  if (!(Number(text) > 0)) return '请输入正确数值'
  if (part.length > 2) return '小数点后最多两位'
  if (whole.length > 10) return '最多10位数'
}
