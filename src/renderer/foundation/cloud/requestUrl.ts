/** A path that begins with a slash replaces the path of the base. */
export function buildRequestUrl(path: string, baseUrl: string, query = new URLSearchParams()): string {
  const url = new URL(path, baseUrl)
  url.search = query.toString()
  return url.href
}

/** A list repeats its key. What is missing, or neither text, number nor truth value, is left out. */
export function createUrlSearchParams(fields: Readonly<Record<string, unknown>>): URLSearchParams {
  const query = new URLSearchParams()
  for (const [key, field] of Object.entries(fields)) {
    for (const value of [field].flat()) {
      if (['string', 'number', 'boolean'].includes(typeof value)) query.append(key, String(value))
    }
  }
  return query
}
