import type { ScriptGenParams } from './getUserPrompt'

/** The texts of the model's answer. Throws when it has none: the script would wipe the scene's words and sound. */
export function parseResponseToArray({ operation }: ScriptGenParams, responseText: string): string[] {
  const texts = readTexts(operation, JSON.parse(responseText)).map(text => text ?? '')
  if (!texts.every(text => typeof text === 'string') || texts.join('').trim() === '') {
    throw new Error('The answer of the model holds no script')
  }
  return texts
}

interface Answer {
  summarized_transcript?: unknown
  rewritten_transcript?: unknown
  generated_sections: { section_content?: unknown }[]
}

function readTexts(operation: string, answer: Answer): unknown[] {
  if (operation === 'summarize') return [answer.summarized_transcript]
  if (operation === 'rewrite') return [answer.rewritten_transcript]
  return answer.generated_sections.map(section => section.section_content)
}
