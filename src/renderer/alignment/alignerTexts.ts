// How the aligners see words.
import type { TranscriptItem } from '../model/transcript/TranscriptItem'

const PUNCTUATION_REMOVED_BY_NVXFORCEDALIGNER =
  /[、。।，@<>'"(),.:;¿?¡!\\&%#*~【】…‥「」『』〝〟″⟨⟩♪・‹›«»～′$+=]/g

/** An aligner answers exactly these items. It leaves room for numbers and signs, but doesn't time them. */
export const willBeAligned = (item: TranscriptItem) =>
  /[a-z]/i.test(item.displayText.normalize('NFD').replace(/\p{Diacritic}/gu, ''))

const sanitizeText = (text: string) => text.toLowerCase().replace(PUNCTUATION_REMOVED_BY_NVXFORCEDALIGNER, '')

export const textsMatch = (a: string, b: string) => sanitizeText(a) === sanitizeText(b)

/** What an aligner answers for a word that it doesn't know. */
export const isUnknownWord = (text: string) => text.startsWith('<unk>')

/** Some aligners split words at these, others don't. */
export const SPLITTABLE_CHARACTERS = /['-]/

export const splitIntoTokens = (text: string) => text.split(SPLITTABLE_CHARACTERS).filter(Boolean)
