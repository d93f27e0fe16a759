// What the model is told for each of the three operations, and the function that it answers with.
import {
  type FunctionDefinition,
  generateTranscriptName,
  type JsonSchema,
} from '../../../protocols/languageModel'
import type { LanguageModelPrompt } from '../languageModel/getResponseForPrompt'

const systemPromptSectionRepeatHelper =
  'YOUR OUTPUT IS READ ALOUD EXACTLY AS WRITTEN, SO IT HOLDS ONLY THE TEXT OF THE MONOLOGUE: NO NOTES, NO DESCRIPTIONS, AND NO SECTION THAT IS REPEATED OR CUT OFF.'

const createSystemPrompt = `You are an expert scriptwriter who works inside an audio-editing program.

The user has an idea for a recording, and tells you:
- the category and the subcategory that it belongs to,
- the style in which it is to be written,
- the number of sections, each a paragraph of about 4 to 6 sentences and about 150 to 250 words,
- the language in which it is to be written.

Your job is to write the transcript to these specifications. Reply with nothing but the text of the transcript: your reply is placed on the timeline and read as it is written.

Rules:
- No speaker indicators, such as "Narrator:" or "Host:".
- No scene notes and no descriptions of what is seen.
- No sound effects and no music.
- Only a monologue, spoken by a single person.

Method:
1. Think of an outline with exactly the requested number of paragraphs. Do not reply with this outline.
2. Write every paragraph of that outline in full, and reply in valid JSON.

${systemPromptSectionRepeatHelper}`

const rewriteSystemPrompt = `You are an expert scriptwriter. The user gives you a transcription, and you transform it to the "Category", "Subcategory" and "Style" that the user names.

Instructions:
1. Review the current transcript: its style, its length, and the language that is asked for.
2. Outline the new version for the new category, subcategory and style. Keep its meta-information unchanged: the topics, the audience and the important details.
3. Keep a word count similar to that of the current transcript.
4. Keep strictly to the given category, subcategory and style.
5. Rewrite the transcript from your outline, at the same length.
6. Answer in valid JSON only.

${systemPromptSectionRepeatHelper}`

const summarizeSystemPrompt = `You are an expert scriptwriter. The user gives you a full transcription, and you distil it into a concise summary that keeps its core, its writing style, its target audience and its key details. Write the summary in the language that is given.

Instructions:
1. Identify the topic, the tone, the style, the audience and the crucial details of the transcription.
2. Write a rounded summary that embodies all of these.
3. Make the summary concise and informative. Do not share any outline that you made on the way.

Deliverable: a well-structured summary of the key points.

${systemPromptSectionRepeatHelper}`

const text = (description?: string): JsonSchema => ({ type: 'string', description })
const record = (properties: JsonSchema['properties']): JsonSchema => ({ type: 'object', properties })

// One member of each holds the script. The others are there to steer the model.

const createFunction: FunctionDefinition = {
  name: generateTranscriptName,
  description:
    'generate a transcript for the user based on user idea, number of sections requested, style, category, subcategory, and language.',
  parameters: record({
    generated_sections: {
      type: 'array',
      items: record({
        section_number: text('the number of the section in the transcript'),
        section_title: text(),
        section_language: text(),
        section_content: text(
          'a paragraph containing 4-6 full sentences minimum, minimum of 100 words and max of 200 words',
        ),
      }),
    },
  }),
}

const rewriteFunction: FunctionDefinition = {
  name: 'rewriteTranscript',
  parameters: record({
    rewritten_transcript: text('the rewritten transcript based on the user and system prompt'),
    meta: record({
      current_transcript_topic: text('list of topics discussed in current transcript'),
      current_transcript_target_demo: text('description of the target demographic of this content'),
      current_transcript_important_details: text(
        'comprehensive list of the important details in the transcript',
      ),
    }),
  }),
}

const summarizeFunction: FunctionDefinition = {
  name: 'summarizeTranscript',
  parameters: record({ summarized_transcript: text('summary of user input transcript') }),
}

/** By their English names. */
interface Wishes {
  category: string
  subCategory: string
  style: string
  language: string
}

export const getCreatePrompt = (
  wishes: Wishes & { idea: string; sectionCount: number },
): LanguageModelPrompt => ({
  systemPrompt: createSystemPrompt,
  userPrompt: `
    Category: ${wishes.category},
    Subcategory: ${wishes.subCategory},
    Style: ${wishes.style},
    Number of Sections: ${wishes.sectionCount},
    Idea: ${wishes.idea},
    Language:  ${wishes.language} \n`,
  functionDefinition: createFunction,
})

export const getRewritePrompt = (wishes: Wishes & { transcript: string }): LanguageModelPrompt => ({
  systemPrompt: rewriteSystemPrompt,
  userPrompt: `
    current_transcript: ${wishes.transcript}
    Category: ${wishes.category},
    Subcategory: ${wishes.subCategory},
    Style: ${wishes.style},
    Language:  ${wishes.language}\n`,
  functionDefinition: rewriteFunction,
})

export const getSummarizePrompt = (wishes: {
  transcript: string
  language: string
}): LanguageModelPrompt => ({
  systemPrompt: summarizeSystemPrompt,
  userPrompt: `
    Transcript:  ${wishes.transcript},
    Language:  ${wishes.language}`,
  functionDefinition: summarizeFunction,
})
