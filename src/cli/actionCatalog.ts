/** The vocabulary of command-line automation: what can be asked of a running or windowless Verbolo. */
export const ACTION_IDS = {
  LOGIN: 'login',
  NEW_PROJECT: 'new-project',
  LIST_VOICES: 'list-voices',
  GENERATE_VOICEOVER: 'generate-voiceover',
  EXPORT_FILE: 'export-file',
  EXPORT_TRANSCRIPT: 'export-transcript',
  SEARCH_TRANSCRIPT: 'search-transcript',
  DELETE_SELECTION: 'delete-selection',
  REPLACE_TRANSCRIPT_TEXT: 'replace-transcript-text',
  DELETE_FILLER_WORDS: 'delete-filler-words',
  IMPORT_AUDIO: 'import-audio',
  SAVE_PROJECT: 'save-project',
  QUIT: 'quit',
} as const
export type ActionId = (typeof ACTION_IDS)[keyof typeof ACTION_IDS]

export const TRANSCRIPT_SEARCH_MODES = ['text', 'hesitations', 'pauses', 'repeats'] as const
export type TranscriptSearchMode = (typeof TRANSCRIPT_SEARCH_MODES)[number]

export const FILLER_WORD_MODES = ['hesitations', 'repeats', 'hesitations-repeats'] as const
export type FillerWordMode = (typeof FILLER_WORD_MODES)[number]

export const RESULT_FILE_FLAG = '--result-file'
export const CLI_RESPONSE_FILE_FLAG = '--cli-response-file'
export const CLI_HOST_FLAG = '--verbolo-cli-host'
export const INTERACTIVE_FLAG = '--interactive'

/** Flags that take a value and may stand anywhere, before or after the actions. */
export const GLOBAL_VALUE_FLAGS: ReadonlySet<string> = new Set([RESULT_FILE_FLAG, CLI_RESPONSE_FILE_FLAG])

export interface OptionDefinition {
  type: 'string' | 'number' | 'boolean'
  description: string
  required?: boolean
  values?: readonly string[]
}

export interface CatalogEntry {
  id: ActionId
  /** Every spelling that names the action; the first is the canonical one. */
  flags: readonly string[]
  description: string
  cli: string
  options: Readonly<Record<string, OptionDefinition>>
}

const text = (description: string, more: Partial<OptionDefinition> = {}): OptionDefinition => ({
  type: 'string',
  description,
  ...more,
})
const number = (description: string): OptionDefinition => ({ type: 'number', description })

function action(
  id: ActionId,
  description: string,
  options: Record<string, OptionDefinition> = {},
  ...otherFlags: string[]
): CatalogEntry {
  const cli = `--${id}`
  return { id, flags: [cli, ...otherFlags], description, cli, options }
}

/** In the order of the help text. */
export const actionCatalog: readonly CatalogEntry[] = [
  action(
    ACTION_IDS.LOGIN,
    'Sign in using the local browser and wait for authentication, or reuse a valid session.',
  ),
  action(ACTION_IDS.NEW_PROJECT, 'Create a new Verbolo project.', {}, '--new_project'),
  action(
    ACTION_IDS.GENERATE_VOICEOVER,
    'Insert text into the current Verbolo project and generate its voiceover.',
    {
      text: text('Text to process.'),
      'text-file': text('UTF-8 text file to process instead of --text.'),
      voice: text('Stable voice ID from --list-voices.'),
      language: text('Language filter for voice selection.'),
      gender: text('Gender filter for voice selection.'),
      position: number(
        'Replace the section at this position in seconds; without it the text becomes a new section at the end.',
      ),
      pronunciations: text(
        'JSON file with an array of {source, replacement} entries exported by Verbolo; whole words in narration are replaced before synthesis.',
      ),
    },
    '--generate_voiceover',
  ),
  action(
    ACTION_IDS.LIST_VOICES,
    'List available voices.',
    {
      'file-path': text('Output file path.', { required: true }),
      language: text('Language filter.'),
      gender: text('Gender filter.'),
      accent: text('Accent filter.'),
      kind: text('Voice kind filter: stock, custom or all.', { values: ['stock', 'custom', 'all'] }),
    },
    '--list_voices',
  ),
  action(ACTION_IDS.EXPORT_FILE, 'Export project media to a file.', {
    'file-path': text('Output file path.', { required: true }),
    range: text('Project range to export.', { values: ['all', 'selection'] }),
  }),
  action(
    ACTION_IDS.EXPORT_TRANSCRIPT,
    "Write the transcript timing: json with each spoken word's start and end in seconds, or srt as File > Export Captions writes it.",
    {
      'file-path': text('Output file path.', { required: true }),
      format: text('Output format: json or srt.', { values: ['json', 'srt'] }),
    },
  ),
  action(ACTION_IDS.SEARCH_TRANSCRIPT, 'Search transcript text, hesitations, pauses, or repeated words.', {
    mode: text('Search mode: text, hesitations, pauses, or repeats.', { values: TRANSCRIPT_SEARCH_MODES }),
    text: text('Text to search for in text mode.'),
    'file-path': text('Output JSON file path.', { required: true }),
    'select-match': number('Select this 1-based match after writing results.'),
  }),
  action(ACTION_IDS.DELETE_SELECTION, 'Delete the active selection in the current project.'),
  action(ACTION_IDS.DELETE_FILLER_WORDS, 'Delete filler words using the current filler-word setting.', {
    mode: text('Override the filler-word setting for this operation.', { values: FILLER_WORD_MODES }),
  }),
  action(
    ACTION_IDS.REPLACE_TRANSCRIPT_TEXT,
    'Correct transcript text using Custom Word behavior without changing audio.',
    {
      text: text('Replacement transcript text.', { required: true }),
      start: number('Start time in seconds; requires --end. Defaults to the active selection.'),
      end: number('End time in seconds; requires --start. Replaces whole overlapping transcript words.'),
    },
  ),
  action(ACTION_IDS.IMPORT_AUDIO, 'Import an audio or video file into the current project.', {
    source: text('Media file to import.', { required: true }),
  }),
  action(ACTION_IDS.SAVE_PROJECT, 'Save the current project.', {
    'file-path': text('Project directory; defaults to the Verbolo automation projects folder.'),
  }),
  action(ACTION_IDS.QUIT, 'Quit Verbolo after the preceding actions.'),
]
