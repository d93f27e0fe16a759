// How the aligners see words.
import { holdsLetter } from '../../engine/alignment/holdsLetter'
import type { TranscriptItem } from '../model/transcript/TranscriptItem'

const PUNCTUATION_REMOVED_BY_NVXFORCEDALIGNER =
  /[、。।，@<>'"(),.:;¿?¡!\\&%#*~【】…‥「」『』〝〟″⟨⟩♪・‹›«»～′$+=]/g

/**
 * Typed words lie on silence of their own, and one whose text was deleted keeps its sound. An aligner that was told of
 * the first, or not of the second, would give the sound of one word to another.
 */
export const staysInPlace = (item: TranscriptItem) => item.scriptOnly || item.displayText === ''

/** An aligner answers exactly these items. It leaves room for numbers and signs, but doesn't time them. */
export const willBeAligned = (item: TranscriptItem) => !staysInPlace(item) && holdsLetter(item.displayText)

const sanitizeText = (text: string) => text.toLowerCase().replace(PUNCTUATION_REMOVED_BY_NVXFORCEDALIGNER, '')

export const textsMatch = (a: string, b: string) => sanitizeText(a) === sanitizeText(b)

/** What an aligner answers for a word that it doesn't know. */
export const isUnknownWord = (text: string) => text.startsWith('<unk>')

/** Some aligners split words at these, others don't. */
const MFA_SPLITTABLE_CHARACTERS = /['-]/

export const isWordThatMfaSplits = (item: TranscriptItem) => MFA_SPLITTABLE_CHARACTERS.test(item.displayText)

export const splitIntoTokens = (text: string) => text.split(MFA_SPLITTABLE_CHARACTERS).filter(Boolean)
