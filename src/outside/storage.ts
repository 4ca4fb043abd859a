/** Texts by key. An absent key reads as the empty text; `has` tells the two apart. */
function textsIn(storage: () => Storage) {
  return {
    has: (key: string) => storage().getItem(key) !== null,
    read: (key: string) => storage().getItem(key) ?? '',
    write: (key: string, value: string) => storage().setItem(key, value),
    remove: (...keys: string[]) => keys.forEach((key) => storage().removeItem(key)),
    /** Reads a value that serves once. */
    take(key: string) {
      const value = this.read(key)
      this.remove(key)
      return value
    },
  }
}

/** Kept across starts of the app: the login keys and a few preferences. */
export const persistent = textsIn(() => localStorage)

/** Kept until the app is closed: what screens hand to one another. */
export const temporary = textsIn(() => sessionStorage)
