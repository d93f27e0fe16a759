// Reading JSON of which nothing is known.
import type { JsonSchema } from '../../protocols/languageModel'

export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

export const getMember = (value: unknown, ...path: (string | number)[]): unknown =>
  path.reduce((holder, key) => (holder as Record<string, unknown> | null | undefined)?.[key], value)

export const getKind = (value: unknown) =>
  Array.isArray(value) ? 'array' : value === null ? 'null' : typeof value

/** The first thing that doesn't fit the schema, said so that a model can mend it. */
export function findMisfit(value: unknown, schema: JsonSchema, place = 'arguments'): string | undefined {
  const { type, items = {}, properties = {}, required = [], additionalProperties } = schema
  const isOfType = type === 'integer' ? Number.isInteger(value) : !type || getKind(value) === type
  if (!isOfType) return `${place} must be JSON of the type ${type}`
  if (Array.isArray(value)) {
    return value.map((item, index) => findMisfit(item, items, `${place}[${index}]`)).find(Boolean)
  }
  if (type !== 'object') return undefined

  const members = value as Record<string, unknown>
  const missing = required.find(name => !Object.hasOwn(members, name))
  if (missing) return `${place}.${missing} is missing`
  const names = Object.keys(properties)
  if (additionalProperties === false && Object.keys(members).some(name => !names.includes(name))) {
    return `${place} may have no other members than ${names.join(', ')}`
  }
  return names
    .filter(name => Object.hasOwn(members, name))
    .map(name => findMisfit(members[name], properties[name], `${place}.${name}`))
    .find(Boolean)
}
