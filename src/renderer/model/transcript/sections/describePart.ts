import { createSentenceHashesForPart } from '../speech/sentenceHashes'
import type { TranscriptItem } from '../TranscriptItem'
import type { ScriptSection, SectionKeyframeData } from './ScriptSection'

type Items = readonly TranscriptItem[]

/** What is remembered of a scene, for a part of it that becomes a scene of its own. */
export function describePart(scene: ScriptSection, part: Items, rest: Items): SectionKeyframeData {
  const { startTime: _, paragraphs: __, ...data } = scene
  const { ttsData } = data
  if (part.length === 0) return data
  if (ttsData) {
    return { ...data, ttsData: { ...ttsData, sentenceHashes: createSentenceHashesForPart(scene, part) } }
  }
  // Where only the rest lacks its words, this part has a whole transcript.
  const isKnown = (items: Items) => items.every(item => item.isTranscribed)
  const isComplete = part.some(item => !item.scriptOnly) && isKnown(part) && !isKnown(rest)
  return isComplete ? { ...data, isTranscribed: true } : data
}
