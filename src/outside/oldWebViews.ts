/** The build rewrites newer syntax for Chrome 80, but adds no functions. The linter refuses those that are not here. */
const supplied = {
  at(this: unknown[], index: number) {
    return this[index < 0 ? this.length + index : index]
  },
  findLast(this: unknown[], fits: (item: unknown, index: number, all: unknown[]) => unknown) {
    for (let index = this.length - 1; index >= 0; index--)
      if (fits(this[index], index, this)) return this[index]
  },
}

for (const [name, value] of Object.entries(supplied)) {
  if (!(name in Array.prototype))
    Object.defineProperty(Array.prototype, name, { value, writable: true, configurable: true })
}
