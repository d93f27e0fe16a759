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

/** Where a text is wanted, models like to give a number, or its paragraphs as a list. */
export function toFit(value: unknown, { type, items = {}, properties = {} }: JsonSchema): unknown {
  if (type === 'string') {
    const isList = Array.isArray(value) && value.every(item => typeof item === 'string')
    return isList ? value.join('\n') : typeof value === 'number' ? String(value) : value
  }
  if (Array.isArray(value)) return value.map(item => toFit(item, items))
  if (getKind(value) !== 'object') return value
  const members = Object.entries(value as object)
  return Object.fromEntries(
    members.map(([name, member]) => [
      name,
      Object.hasOwn(properties, name) ? toFit(member, properties[name]) : member,
    ]),
  )
}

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
