/*
 * Has the language model divide a transcript into titled scenes and finds out when each begins.
 * The model sees plain text without times, so it quotes the first sentence of each scene, and the
 * quotes are then looked up in the timed words. A failed request or an unreadable answer comes
 * back as an error result.
 */
import { err, ok, type Result } from 'neverthrow'
import type { EditTime } from '../../../engine/times'
import { defaultOpenAIParams } from '../../foundation/settings/defaultOpenAIParams'
import { Settings } from '../../foundation/settings/Settings'
import type { CustomAzureTokenCredential } from '../languageModel/CustomAzureTokenCredential'
import { getResponseForPrompt } from '../languageModel/getResponseForPrompt'
import { findStringStartTimes, notFound } from './findStringStartTimes'
import { getSmartSectionsPrompt } from './getSmartSectionsPrompt'
import { type TimedWord, wordTimingToPlaintext } from './timedWords'

export interface DetectedScene {
  startTime: EditTime
  title: string
}

interface SmartScenesError {
  type: string
  userMessage: string
  internalError?: unknown
}

/** In the order of time, the first at the first word. A scene whose first sentence isn't found is left out. */
export async function generateSmartScenes(
  timedWords: readonly TimedWord[],
  credential: CustomAzureTokenCredential,
  cancelSignal: AbortSignal,
): Promise<Result<DetectedScene[], SmartScenesError>> {
  const { getSmartScenesResponse, parseSmartScenesResponse } = Settings.errorSimulation
  if (getSmartScenesResponse) {
    return err({ type: 'UnknownError', userMessage: 'This is a simulated error in generateSmartScenes().' })
  }
  const prompt = getSmartSectionsPrompt({ transcript: wordTimingToPlaintext(timedWords) })
  const response = await getResponseForPrompt(prompt, { ...defaultOpenAIParams, cancelSignal }, credential)
  if (response.isErr()) return err(response.error)
  try {
    // The simulated answer is broken JSON, so it takes the same way through the catch as a real
    // unreadable one.
    return ok(placeScenes(parseSmartScenesResponse ? '{ Dummy bad JSON' : response.value, timedWords))
  } catch (internalError) {
    const userMessage = 'Error parsing response from OpenAI'
    return err({ type: 'parseSmartScenesResponse', userMessage, internalError })
  }
}

/** Throws when the answer has another shape than the function asks for. */
function placeScenes(answer: string, timedWords: readonly TimedWord[]): DetectedScene[] {
  const sections: { firstSentence: string; title: string }[] = JSON.parse(answer).sections
  const startTimes = findStringStartTimes(
    timedWords,
    sections.map(({ firstSentence }) => firstSentence),
  )
  // Times belong to sections by index, so they are paired before the filter shifts anything. The
  // sort is needed because a sentence may be found before the previous match.
  const scenes = sections
    .map(({ title }, index) => ({ title: title.replace(/\s+/g, ' ').trim(), startTime: startTimes[index] }))
    .filter(({ startTime }) => startTime !== notFound)
    .sort((one, other) => one.startTime - other.startTime)
  // With the first word at 0, scenes found at 12 and 40 become 0 and 40, so no words are left in
  // front of the first scene.
  if (scenes.length > 0) scenes[0].startTime = timedWords[0].startTime
  return scenes
}
