export type Query = Record<string, string | number | boolean | null | undefined>

/** Appends the query to the path. Leaves out `null` and `undefined`, but keeps empty strings. */
export function address(path: string, query: Query = {}) {
  const pairs = Object.entries(query)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`)
  if (!pairs.length) return path
  return path + (path.includes('?') ? '&' : '?') + pairs.join('&')
}

/** Removes empty members, for filters that are sent only if they are set. */
export function withoutEmpty<Members extends Query>(query: Members): Partial<Members> {
  const entries = Object.entries(query).filter(
    ([, value]) => value !== '' && value !== undefined && value !== null,
  )
  return Object.fromEntries(entries) as Partial<Members>
}

/** Encodes a file path for a query, except for sequences that are already encoded, such as "%2F". */
export function storedPath(path: string) {
  return path.replace(/[&#+\s]|%(?![0-9a-fA-F]{2})/g, encodeURIComponent)
}

/**
 * Joins a prefix from the settings and a file path. An empty prefix stands for the root of this server.
 * Avoids a leading "//", which would start a host name.
 */
export const behind = (prefix: string, path: string) =>
  path.startsWith('/') ? prefix.replace(/\/$/, '') + path : (prefix || '/') + path
