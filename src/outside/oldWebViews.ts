/** Polyfills for old web views. The build compiles newer syntax, but adds no missing functions. */
declare global {
  interface Array<T> {
    at(index: number): T | undefined
    findLast<S extends T>(fits: (item: T, index: number, all: T[]) => item is S): S | undefined
    findLast(fits: (item: T, index: number, all: T[]) => unknown): T | undefined
  }
  interface String {
    replaceAll(part: string | RegExp, by: string): string
  }
}

const ofArrays = {
  at(this: unknown[], index: number) {
    // With three items, `at(-1)` reads index 2, while `at(-4)` reads index -1 and so gives
    // `undefined`.
    return this[index < 0 ? this.length + index : index]
  },
  findLast(this: unknown[], fits: (item: unknown, index: number, all: unknown[]) => unknown) {
    for (let index = this.length - 1; index >= 0; index--)
      if (fits(this[index], index, this)) return this[index]
  },
}
const ofTexts = {
  replaceAll(this: string, part: string | RegExp, by: string) {
    // Escapes punctuation so that a string matches literally: `.` becomes `\.` instead of matching
    // any character.
    const all = typeof part === 'string' ? RegExp(part.replace(/[^\w\s]/g, '\\$&'), 'g') : part
    return this.replace(all, by)
  },
}

for (const [kind, supplied] of [
  [Array, ofArrays],
  [String, ofTexts],
] as const) {
  for (const [name, value] of Object.entries(supplied)) {
    // Keeps native methods. Properties defined this way aren't enumerable, so `for...in` over an
    // array doesn't list them.
    if (!(name in kind.prototype))
      Object.defineProperty(kind.prototype, name, { value, writable: true, configurable: true })
  }
}

/**
 * Makes this a module, which `declare global` requires.
 */
export {}
