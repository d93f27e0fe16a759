import type { FunctionDefinition } from '../../protocols/languageModel'
import { getKind, getMember, parseJson } from './outsideJson'

/** The JSON in a text: bare, in a fence, between tags or after some thoughts. */
export function findJson(text: string): unknown {
  const spoken = text.replace(/^.*<\/think>/s, '')
  const fenced = /```\w*\n(.*?)```/s.exec(spoken)?.[1]
  return [fenced, spoken]
    .map(piece => piece && parseJson(piece.slice(piece.search(/[{[]/), findLastBracket(piece) + 1)))
    .find(Boolean)
}

const findLastBracket = (text: string) => Math.max(text.lastIndexOf('}'), text.lastIndexOf(']'))

/** Servers that don't know their model's way of calling leave the whole call where only its arguments belong. */
export function findArguments(value: unknown, { parameters }: FunctionDefinition): unknown {
  const names = Object.keys(parameters.properties ?? {})
  const isCall = (call: unknown) =>
    getKind(call) === 'object' && !names.some(name => Object.hasOwn(call as object, name))
  const call = Array.isArray(value) && value.length === 1 && isCall(value[0]) ? value[0] : value
  if (isCall(call)) {
    const inner = getMember(call, 'function') ?? call
    const given = getMember(inner, 'arguments') ?? getMember(inner, 'parameters')
    if (given !== undefined) return typeof given === 'string' ? parseJson(given) : given
  }
  return Array.isArray(value) && names.length === 1 ? { [names[0]]: value } : value
}
