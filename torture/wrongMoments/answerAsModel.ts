import { setTimeout } from 'node:timers/promises'
import type { Random } from '../../src/engine/testing/random'
import { splitTranscriptName } from '../../src/protocols/languageModel'
import {
  calls,
  type ModelRequest,
  type Reply,
  refuses,
  translates,
} from '../../src/services/languageModel/testing/ScriptedModel'

const LONGEST_THOUGHT = 3000

/** Slowly enough for things to happen meanwhile, and now and then not at all. */
export async function answerAsModel(request: ModelRequest, random: Random): Promise<Reply> {
  await setTimeout(random.next() * LONGEST_THOUGHT)
  if (random.below(8) === 0) return refuses(400)
  const { name, parameters } = request.tools[0].function
  if (parameters.properties?.translations) return translates(sentence => `Olé ${sentence}`)(request)
  if (name === splitTranscriptName) {
    const sentences = request.messages
      .at(-1)!
      .content.split(/(?<=\.) /)
      .slice(0, 3)
    return calls({ sections: sentences.map((firstSentence, at) => ({ firstSentence, title: `Act ${at}` })) })
  }
  const paragraphs = ['Boil water. Wait for it.', 'Add salt.']
  return calls({ generated_sections: paragraphs.map(section_content => ({ section_content })) })
}
