export type Query = Record<string, string | number | boolean | null | undefined>

/** A path with its query; absent values are left out, every other one is encoded, also when it is empty. */
export function address(path: string, query: Query = {}) {
  const pairs = Object.entries(query)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`)
  if (!pairs.length) return path
  return path + (path.includes('?') ? '&' : '?') + pairs.join('&')
}

/** Only the members that hold something: for filters that are left out when they are empty. */
export function filled<Members extends Query>(query: Members): Partial<Members> {
  const entries = Object.entries(query).filter(
    ([, value]) => value !== '' && value !== undefined && value !== null,
  )
  return Object.fromEntries(entries) as Partial<Members>
}

/** A stored path inside a query: only what would cut or change it is escaped, so that its "%2F" survives. */
export function storedPath(path: string) {
  return path.replace(/[&#+\s]|%(?![0-9a-fA-F]{2})/g, encodeURIComponent)
}

/**
 * A stored path behind the prefix that the installation names, text after text; without one it is at the root of the
 * server that serves the client. Two "/" would make another host of it.
 */
export const behind = (prefix: string, path: string) =>
  path.startsWith('/') ? prefix.replace(/\/$/, '') + path : (prefix || '/') + path
