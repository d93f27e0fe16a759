import { callFunction, type FunctionOrder } from './callFunction'
import { estimateTokens, type LanguageModel } from './LanguageModel'
import { isFailureOfLength, ModelFailure } from './ModelFailure'

/** The arguments of the page's function for it. */
export interface DividedTranscript {
  sections: { firstSentence: string; title: string }[]
}

type Section = DividedTranscript['sections'][number] & { readonly start: number }

/** In characters of the transcript. Parts overlap. */
interface Part {
  readonly start: number
  readonly end: number
}

/** Models find few scenes in anything shorter. */
const shortestPartInCharacters = 1500
const longestOverlapInCharacters = 1500
/** The rest of the context is for the answer. */
const shareOfText = 0.6

/** Has the model find the scenes of a transcript, in parts where it is too long for the model. */
export async function divideTranscript(
  model: LanguageModel,
  order: FunctionOrder<DividedTranscript>,
  signal: AbortSignal,
): Promise<DividedTranscript | null> {
  const { text } = order
  const whole: Part = { start: 0, end: text.length }
  const contextSize = (await model.findContextSize(signal)) ?? Number.POSITIVE_INFINITY
  const room = contextSize - estimateTokens(order.instructions + JSON.stringify(order.definition))
  const charactersInToken = text.length / Math.max(estimateTokens(text), 1)
  let longestPart = Math.max(shortestPartInCharacters, room * shareOfText * charactersInToken)

  async function ask(part: Part): Promise<Section[]> {
    const piece = text.slice(part.start, part.end)
    const longestAnswer = 1000 + estimateTokens(piece)
    const answer = await callFunction(model, { ...order, text: piece, longestAnswer }, signal)
    return answer ? placeSections(answer, text, part) : []
  }

  async function divide(part: Part): Promise<Section[]> {
    const length = part.end - part.start
    if (length > longestPart) return divideParts(cutIntoParts(text, part, longestPart))
    try {
      return await ask(part)
    } catch (error) {
      if (isFailureOfLength(error) && length >= 2 * shortestPartInCharacters) {
        const shorter = 0.6 * length
        // An answer may also have been cut off because the model repeated itself, which other parts needn't cause.
        if (error.code === 'too_long') longestPart = shorter
        return divideParts(cutIntoParts(text, part, shorter))
      }
      const isUseless = isFailureOfLength(error) || (error instanceof ModelFailure && error.code === 'misfit')
      if (!isUseless || length === text.length) throw error
      console.warn('A part of the transcript stays one scene:', error)
      return []
    }
  }

  async function divideParts(parts: readonly Part[]): Promise<Section[]> {
    let sections: Section[] = []
    let last: Part | undefined
    for (const part of parts) {
      const further = await divide(part)
      sections = last ? joinSections(sections, further, { start: part.start, end: last.end }) : further
      last = part
    }
    return sections
  }

  const sections = await divide(whole)
  return sections.length > 0
    ? { sections: sections.map(({ firstSentence, title }) => ({ firstSentence, title })) }
    : null
}

/** Parts of like length that begin and end with sentences, where there are any. */
function cutIntoParts(text: string, { start, end }: Part, longest: number): Part[] {
  const overlap = Math.min(longestOverlapInCharacters, longest / 5)
  // Less by what rounding may add.
  const count = Math.ceil((end - start - overlap) / (longest - overlap - 2))
  const stride = (end - start - overlap) / count
  const findSentence = (near: number) => {
    const limit = near + overlap / 4
    const mark = /[.!?…]\s+/.exec(text.slice(near, limit))
    const found = mark ? near + mark.index + mark[0].length : text.indexOf(' ', near) + 1
    return found > 0 && found <= limit ? found : near
  }
  return Array.from({ length: count }, (_, index) => ({
    start: index === 0 ? start : findSentence(Math.round(start + index * stride)),
    end: index === count - 1 ? end : findSentence(Math.round(start + (index + 1) * stride + overlap * 0.75)),
  }))
}

const toWords = (text: string) => text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? []

/** Models misquote. What isn't found counts as standing where the one before it does. */
function placeSections({ sections }: DividedTranscript, text: string, part: Part): Section[] {
  let start = part.start
  return sections.map(({ firstSentence, title }) => {
    const words = toWords(firstSentence).slice(0, 5)
    if (words.length > 0) {
      const quote = new RegExp(
        `(?<![\\p{L}\\p{N}])${words.join('[^\\p{L}\\p{N}]+')}(?![\\p{L}\\p{N}])`,
        'giu',
      )
      quote.lastIndex = start
      const found = quote.exec(text)
      if (found && found.index < part.end) start = found.index
    }
    return { firstSentence, title, start }
  })
}

/**
 * A model always begins with a scene where its part begins, and knows little of what stands at the end. So each is
 * believed for its half of the overlap.
 */
function joinSections(before: readonly Section[], after: readonly Section[], overlap: Part): Section[] {
  const border = (overlap.start + overlap.end) / 2
  const kept = before.filter(({ start }) => start < border)
  // Both may have seen the same change of topic, at different sentences.
  const isSeenTwice = (kept.at(-1)?.start ?? 0) > overlap.start
  const next = after.filter(({ start }) => start >= (isSeenTwice ? overlap.end : border))
  return [...kept, ...next]
}
