/** Wraps a web storage. `read` returns an empty string for a missing key; `has` checks whether it exists. */
function textsIn(storage: () => Storage) {
  /** In-memory fallback for values that a full or disabled storage rejects. */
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
    /** Returns false if the value is only held in memory. */
    write(key: string, value: string) {
      unkept.delete(key)
      if (attempt((texts) => texts.setItem(key, value))) return true
      // Otherwise the old value would be back after a restart.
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
    take(key: string) {
      const value = this.read(key)
      this.remove(key)
      return value
    },
  }
}

/** Survives a restart of the app. Holds the login data and a few preferences. */
export const persistent = textsIn(() => localStorage)

/** Lasts until the app is closed. Holds values that screens pass to each other. */
export const temporary = textsIn(() => sessionStorage)
