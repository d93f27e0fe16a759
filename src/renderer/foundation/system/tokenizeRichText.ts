import { giveWay } from '../../../engine/giveWay'

export interface Token {
  readonly type: (typeof types)[keyof typeof types]
  /** Of a control. */
  readonly word?: string
  readonly param?: number
  readonly data?: Buffer
}

export const types = { groupStart: 0, groupEnd: 1, control: 2, text: 3 } as const

const TOKENS_AT_A_TIME = 2000

/**
 * The converter's own tokenizer copies all text anew at each end of a line, which takes it minutes for a picture. This one
 * also leaves the process its turns.
 */
export async function* tokenizeRichText(bytes: Buffer): AsyncGenerator<Token> {
  const source = bytes.toString('latin1')
  const special = /[{}\\]/g
  const control = /\\(?:([a-z]+)(-?\d*) ?|'(.{0,2})|(.))/isy
  for (let at = 0, count = 1; at < source.length; count++) {
    if (count % TOKENS_AT_A_TIME === 0) await giveWay()
    special.lastIndex = at
    const end = special.exec(source)?.index ?? source.length
    const text = source.slice(at, end).replace(/[\r\n]+/g, '')
    if (text) yield { type: types.text, data: Buffer.from(text, 'latin1') }
    at = end + 1
    if (source[end] === '{') yield { type: types.groupStart }
    if (source[end] === '}') yield { type: types.groupEnd }
    if (source[end] !== '\\') continue
    control.lastIndex = end
    const [all, word, number, letter, symbol] = control.exec(source) ?? []
    if (all === undefined) return
    at = end + all.length
    const param = number ? Number.parseInt(number, 10) : undefined
    if (letter !== undefined) {
      yield { type: types.control, word: "'", data: Buffer.of(Number.parseInt(letter, 16)) }
    } else if (word === 'bin' && param! > 0) {
      yield { type: types.control, word, param, data: bytes.subarray(at, at + param!) }
      at += param!
    } else yield { type: types.control, word: word ?? symbol, param }
  }
}
