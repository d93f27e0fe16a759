import { sentenceGoesOn } from '../../../protocols/sentenceGoesOn'

/** Neither "items.names" nor "{items", and at least two letters or a mark. */
const word = String.raw`(?<!\S)(?!\S*\.\p{L}{2})[^\s\][{}<>=_/\\$|@]{0,40}(?:\p{L}{2}|[\p{N}%°*.,;:!?…"'”’»)])`
/** Letters beyond "c" are rather an ending, as in "the cat[s]". */
const sign = [
  String.raw`\^?[1-9]\d{0,2}(?:[,–-] ?\d{1,3})*|[a-c]`,
  String.raw`(?:note|nb|anm\.|nota) \d{1,3}`,
  String.raw`[^\][\n]{0,30}(?: needed|\?)|cita requerida|réf\. nécessaire|senza fonte|edit`,
].join('|')

/** On web pages: "the river.[12]", "in 1820[3,4]", "Paris[a]" and "the end.[citation needed]", but not "array[12]". */
const bracketed = new RegExp(
  String.raw`(?=\[)(?<=${word})(?<!\b(?:array|args|list))(?:\[(?:${sign})\])+(?=\p{P}*(?:\s|$))(?! [=<>+*/])`,
  'giu',
)

/** "The end.¹" and "mentioned²", but neither "km²", "sin²" nor "Fe³⁺". */
const raised =
  /(?<=[.,;:!?…]["'”’»)]*|\p{L}{3}(?<!\b(?:sin|cos|tan|log|exp|chi))["'”’»]*)[¹²³⁰⁴-⁹]+(?![⁺⁻\p{L}\p{N}])|(?<=[\p{L}\p{N}.,;:!?…"'”’»)])[†‡]+/giu

/** In PDFs and word processors it was raised: "the river.12 The town", but neither "Fig.12 The" nor "ASN.1 The". */
const lowered = /(?<=(?<![\p{L}\p{N}.@/_-])\p{L}+\p{Ll}[.!?]["'”’»)]*)[1-9]\d{0,2}(?=\n|$| ["'“‘«]?\p{Lu})/gu

/** Nobody reads out the signs of footnotes. One entry for each word, so that each keeps its time. */
export const withoutNoteSigns = (words: readonly string[]): string[] =>
  words
    .join(' ')
    .replace(bracketed, signs => signs.replace(/\S/g, ''))
    .replace(raised, '')
    .replace(lowered, (number, place: number, text: string) =>
      sentenceGoesOn(text.slice(Math.max(0, place - 60), place), number) ? number : '',
    )
    .split(' ')
