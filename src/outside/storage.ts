/** Texts by key. An absent key reads as the empty text; `has` tells the two apart. */
function textsIn(storage: () => Storage) {
  /** What a full or forbidden storage refuses lasts until the app is closed. */
  const unkept = new Map<string, string>()

  function attempt<Result>(use: (texts: Storage) => Result) {
    try {
      return { result: use(storage()) }
    } catch {
      return undefined
    }
  }
  const find = (key: string) => unkept.get(key) ?? attempt((texts) => texts.getItem(key))?.result

  return {
    has: (key: string) => typeof find(key) === 'string',
    read: (key: string) => find(key) ?? '',
    /** Whether it was kept. */
    write(key: string, value: string) {
      unkept.delete(key)
      if (attempt((texts) => texts.setItem(key, value))) return true
      // The former text must not come back at the next start.
      this.remove(key)
      unkept.set(key, value)
      return false
    },
    remove(...keys: string[]) {
      for (const key of keys) {
        unkept.delete(key)
        attempt((texts) => texts.removeItem(key))
      }
    },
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
