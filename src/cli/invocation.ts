import {
  ACTION_IDS,
  FILLER_WORD_MODES,
  type FillerWordMode,
  RESULT_FILE_FLAG,
  TRANSCRIPT_SEARCH_MODES,
  type TranscriptSearchMode,
} from './actionCatalog'
import { getGlobalOption, type Options, type ParsedAction, parseActions } from './parseArguments'

/** One action with its checked input, ready to run. */
export type Invocation =
  | { id: 'login' | 'new-project' | 'delete-selection' | 'quit'; input: Record<string, never> }
  | { id: 'list-voices'; input: ListVoicesInput }
  | { id: 'generate-voiceover'; input: GenerateVoiceoverInput }
  | { id: 'export-file'; input: { filePath: string; range: 'all' | 'selection' } }
  | { id: 'export-transcript'; input: { filePath: string; format: 'json' | 'srt' } }
  | { id: 'search-transcript'; input: SearchTranscriptInput }
  | { id: 'replace-transcript-text'; input: { text: string; start?: number; end?: number } }
  | { id: 'delete-filler-words'; input: { mode?: FillerWordMode } }
  | { id: 'import-audio'; input: { source: string } }
  | { id: 'save-project'; input: { filePath?: string } }

export interface ListVoicesInput {
  filePath: string
  language?: string
  gender?: string
  accent?: string
  kind?: string
}

export interface GenerateVoiceoverInput {
  text: string | undefined
  voice: string
  textFile?: string
  pronunciationsFile?: string
  language?: string
  gender?: string
  /** Seconds. */
  position?: number
  voiceParameters?: Record<string, string>
}

export interface SearchTranscriptInput {
  mode: TranscriptSearchMode
  filePath: string
  text?: string
  /** Counts from 1. */
  selectMatch?: number
}

export interface Workflow {
  actions: Invocation[]
  resultFile?: string
}

export function stringOption(options: Options, name: string): string | undefined {
  const value = options[name]
  return typeof value === 'string' ? value : undefined
}

export function numberOption(options: Options, name: string): number | undefined {
  const value = options[name]
  return typeof value === 'number' ? value : undefined
}

export function isTranscriptSearchMode(mode: string): mode is TranscriptSearchMode {
  return (TRANSCRIPT_SEARCH_MODES as readonly string[]).includes(mode)
}

export function isFillerWordMode(mode: string): mode is FillerWordMode {
  return (FILLER_WORD_MODES as readonly string[]).includes(mode)
}

export function parseWorkflowArguments(args: readonly string[]): Workflow {
  const actions = parseActions(args).map(toInvocation)
  const resultFile = getGlobalOption(args, RESULT_FILE_FLAG)
  return resultFile ? { actions, resultFile } : { actions }
}

export function parseCliArguments(args: readonly string[]): { mode: 'workflow'; workflow: Workflow } {
  return { mode: 'workflow', workflow: parseWorkflowArguments(args) }
}

export function toInvocation({ entry, options }: ParsedAction): Invocation {
  switch (entry.id) {
    case ACTION_IDS.LIST_VOICES:
      return { id: entry.id, input: listVoicesInput(options) }
    case ACTION_IDS.GENERATE_VOICEOVER:
      return { id: entry.id, input: generateVoiceoverInput(options, Object.keys(entry.options)) }
    case ACTION_IDS.EXPORT_FILE: {
      const filePath = required(options, 'file-path', entry.id)
      const range = oneOf(options, 'range', ['all', 'selection'], 'all')
      return { id: entry.id, input: { filePath, range } }
    }
    case ACTION_IDS.EXPORT_TRANSCRIPT: {
      const filePath = required(options, 'file-path', entry.id)
      const format = oneOf(options, 'format', ['json', 'srt'], 'json')
      return { id: entry.id, input: { filePath, format } }
    }
    case ACTION_IDS.SEARCH_TRANSCRIPT:
      return { id: entry.id, input: searchTranscriptInput(options) }
    case ACTION_IDS.REPLACE_TRANSCRIPT_TEXT:
      return { id: entry.id, input: replaceTextInput(options) }
    case ACTION_IDS.DELETE_FILLER_WORDS: {
      const mode = stringOption(options, 'mode')
      if (mode === undefined) return { id: entry.id, input: {} }
      if (isFillerWordMode(mode)) return { id: entry.id, input: { mode } }
      throw new Error('--mode must be hesitations, repeats or hesitations-repeats')
    }
    case ACTION_IDS.IMPORT_AUDIO:
      return { id: entry.id, input: { source: required(options, 'source', entry.id) } }
    case ACTION_IDS.SAVE_PROJECT:
      return { id: entry.id, input: present({ filePath: stringOption(options, 'file-path') }) }
    default:
      return { id: entry.id, input: {} }
  }
}

function listVoicesInput(options: Options): ListVoicesInput {
  const filePath = required(options, 'file-path', ACTION_IDS.LIST_VOICES)
  const kind = stringOption(options, 'kind')
  if (kind !== undefined && !['stock', 'custom', 'all'].includes(kind)) {
    throw new Error('--kind must be stock, custom or all')
  }
  const [language, gender, accent] = ['language', 'gender', 'accent'].map(name => stringOption(options, name))
  return { filePath, ...present({ language, gender, accent, kind }) }
}

function generateVoiceoverInput(options: Options, declared: string[]): GenerateVoiceoverInput {
  const voice = required(options, 'voice', ACTION_IDS.GENERATE_VOICEOVER)
  const text = stringOption(options, 'text')
  const textFile = stringOption(options, 'text-file')
  if (text && textFile) throw new Error('--generate-voiceover accepts either --text or --text-file, not both')
  if (!text && !textFile) throw new Error('--generate-voiceover requires --text or --text-file')

  const parameters = Object.entries(options).filter(([name]) => !declared.includes(name))
  return {
    text,
    voice,
    ...present({
      textFile,
      pronunciationsFile: stringOption(options, 'pronunciations'),
      language: stringOption(options, 'language'),
      gender: stringOption(options, 'gender'),
      position: numberOption(options, 'position'),
      voiceParameters: parameters.length
        ? Object.fromEntries(parameters.map(([name, value]) => [name, String(value)]))
        : undefined,
    }),
  }
}

function searchTranscriptInput(options: Options): SearchTranscriptInput {
  const filePath = required(options, 'file-path', ACTION_IDS.SEARCH_TRANSCRIPT)
  const mode = stringOption(options, 'mode') ?? 'text'
  const text = stringOption(options, 'text')
  const selectMatch = numberOption(options, 'select-match')
  if (!isTranscriptSearchMode(mode)) throw new Error('--mode must be text, hesitations, pauses or repeats')
  if (mode === 'text' && !text) throw new Error('--search-transcript requires --text in text mode')
  if (mode !== 'text' && text) throw new Error('--text is only valid with --mode text')
  if (selectMatch !== undefined && !(Number.isInteger(selectMatch) && selectMatch >= 1)) {
    throw new Error('--select-match must be a positive integer')
  }
  return { mode, filePath, ...present({ text, selectMatch }) }
}

function replaceTextInput(options: Options): { text: string; start?: number; end?: number } {
  const text = stringOption(options, 'text')
  const start = numberOption(options, 'start')
  const end = numberOption(options, 'end')
  if (!text?.trim()) throw new Error('--replace-transcript-text requires non-empty --text')
  if (start === undefined && end === undefined) return { text }
  if (start === undefined || end === undefined) throw new Error('--start and --end must be provided together')
  if (start < 0 || end <= start) {
    throw new Error('--start must be non-negative and --end must be greater than --start')
  }
  return { text, start, end }
}

function required(options: Options, name: string, action: string): string {
  const value = stringOption(options, name)
  if (!value) throw new Error(`--${action} requires --${name}`)
  return value
}

function oneOf<Value extends string>(
  options: Options,
  name: string,
  [first, second]: [Value, Value],
  preset: Value,
): Value {
  const value = stringOption(options, name) ?? preset
  if (value !== first && value !== second) throw new Error(`--${name} must be ${first} or ${second}`)
  return value as Value
}

/** Leaves out what has no value, so that an absent option has no key either. */
function present<Input extends object>(input: Input): { [Key in keyof Input]?: NonNullable<Input[Key]> } {
  return Object.fromEntries(Object.entries(input).filter(([, value]) => value !== undefined)) as never
}
