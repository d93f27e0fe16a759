/** A readable text of any value, for logs: as much of it as helps, on one line. */
export function inspect(value: unknown): string {
  return describe(value, 3, new Set())
}

const mostItems = 50

function describe(value: unknown, depth: number, parents: Set<object>): string {
  if (typeof value === 'string') return JSON.stringify(value)
  if (typeof value === 'function') return `[Function ${value.name || 'without name'}]`
  if (typeof value === 'bigint') return `${value}n`
  if (typeof value !== 'object' || value === null) return String(value)
  if (value instanceof Error) return describeError(value)
  if (value instanceof Date) return Number.isNaN(value.getTime()) ? 'Invalid Date' : value.toISOString()
  if (value instanceof Element) return `<${value.localName}>`
  if (parents.has(value)) return '[Circular]'

  const name = value.constructor?.name ?? 'Object'
  if (depth === 0) return `[${name}]`
  parents.add(value)
  try {
    return describeContent(value, name, item => describe(item, depth - 1, parents))
  } finally {
    parents.delete(value)
  }
}

function describeError(error: Error): string {
  const cause = error.cause === undefined ? '' : ` [cause]: ${inspect(error.cause)}`
  return (error.stack ?? `${error.name}: ${error.message}`) + cause
}

function describeContent(value: object, name: string, inner: (item: unknown) => string): string {
  if (Array.isArray(value) || ArrayBuffer.isView(value)) {
    const items = Array.from(value as unknown as ArrayLike<unknown>)
    return `${name === 'Array' ? '' : `${name} `}[ ${shorten(items.map(inner))} ]`
  }
  const entries =
    value instanceof Map
      ? [...value].map(([key, item]) => `${inner(key)} => ${inner(item)}`)
      : value instanceof Set
        ? [...value].map(inner)
        : Object.entries(value).map(([key, item]) => `${key}: ${inner(item)}`)
  return `${name === 'Object' ? '' : `${name} `}{ ${shorten(entries)} }`
}

function shorten(items: string[]): string {
  if (items.length <= mostItems) return items.join(', ')
  return `${items.slice(0, mostItems).join(', ')}, and ${items.length - mostItems} more`
}
