/** In an example: stands for all keys of a record whose keys aren't known. */
export const anyKey = '*'

/**
 * What a file holds may be damaged, or come from another version. This gives it without those items and entries that
 * aren't of the example's kind, and undefined when it isn't itself. A set holds all that there is to choose from; a record
 * needs all that the example has, and keeps what else it holds. So an example has only what no version ever left out.
 */
export function takeGoodParts<Value>(value: unknown, example: unknown): Value | undefined
export function takeGoodParts(value: unknown, example: unknown): unknown {
  if (Array.isArray(example)) {
    if (!Array.isArray(value)) return undefined
    return value.map(item => takeGoodParts(item, example[0])).filter(item => item !== undefined)
  }
  if (example instanceof Set) return example.has(value) ? value : undefined
  if (typeof value !== typeof example || Array.isArray(value)) return undefined
  if (!isRecord(example)) return value
  if (!isRecord(value)) return undefined

  const isOpen = anyKey in example
  const parts = Object.keys(isOpen ? value : example).map(
    key => [key, takeGoodParts(value[key], example[isOpen ? anyKey : key])] as const,
  )
  const good = parts.filter(([, part]) => part !== undefined)
  if (isOpen) return Object.fromEntries(good)
  return good.length === parts.length ? { ...value, ...Object.fromEntries(good) } : undefined
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null
