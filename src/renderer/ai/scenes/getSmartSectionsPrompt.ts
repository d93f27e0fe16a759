/*
 * Builds the prompt that has a model divide a transcript into titled sections. The fixed
 * instructions are the system prompt, the transcript alone is the user prompt, and the function
 * definition sets the shape of the answer. Its names `sections`, `firstSentence` and `title` are
 * read by generateSmartScenes, so a change of one must be made there too.
 */
import { type FunctionDefinition, splitTranscriptName } from '../../../protocols/languageModel'
import type { LanguageModelPrompt } from '../languageModel/getResponseForPrompt'

/**
 * The last two keep their lower case and filler words, which shows the model that a sentence is
 * quoted as spoken. A tidied quote may be too unlike the transcript to be found again.
 */
const example = [
  { firstSentence: 'Good bread begins the evening before you bake it.', title: 'Planning Ahead' },
  { firstSentence: 'The flour decides how much water the dough can take.', title: 'Choosing the Flour' },
  { firstSentence: 'so um now we fold it like three or four times', title: 'Folding the Dough' },
  { firstSentence: 'okay uh the oven goes to two hundred and thirty degrees', title: 'Baking and Cooling' },
]

const smartSectionsSystemPrompt = `Divide the plain text of a video project into meaningful sections, by their content. For each section, give the text of its first sentence and a short title that describes it.

# Steps
1. Read the text and find where its topic, purpose or theme shifts.
2. Break the text into coherent sections at those places.
3. For each section, take its first sentence exactly as it is written, and give the section a title.
4. Continue until the whole transcript is divided.

# Output format
A JSON array of objects, each with "firstSentence" and "title". For example:
${JSON.stringify(example, null, 2)}

# Notes
- Keep the logical continuity, and never split in the middle of a sentence.
- Follow natural breaks, such as a new heading or a change of argument or tone.
- When the text has no clear breaks, balance the length of the sections against their thematic unity.
- Avoid titles that are too alike: word them differently, or merge the sections.`

/**
 * In strict mode, OpenAI's API wants every property listed as required and `additionalProperties`
 * false on each object, so a new property has to go into `required` as well.
 */
const smartSectionsFunction: FunctionDefinition = {
  name: splitTranscriptName,
  description:
    'Split up a transcript by identifying logical places to divide the text into sections based on their content.',
  strict: true,
  parameters: {
    type: 'object',
    required: ['sections'],
    additionalProperties: false,
    properties: {
      sections: {
        type: 'array',
        description: 'List of sections in the divided transcript.',
        items: {
          type: 'object',
          required: ['firstSentence', 'title'],
          additionalProperties: false,
          properties: {
            firstSentence: { type: 'string', description: 'The text of the first sentence in the section.' },
            title: { type: 'string', description: 'The title for the section' },
          },
        },
      },
    },
  },
}

export const getSmartSectionsPrompt = ({ transcript }: { transcript: string }): LanguageModelPrompt => ({
  systemPrompt: smartSectionsSystemPrompt,
  userPrompt: transcript,
  functionDefinition: smartSectionsFunction,
})
