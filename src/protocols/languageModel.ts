// What the page asks of the language-model gateway, and that of the model behind it: one call of one function.

export const getChatCompletionsPath = (deployment: string) =>
  `/openai/deployments/${deployment}/chat/completions`

/** The little of JSON Schema that our functions use. */
export interface JsonSchema {
  readonly type?: string
  readonly description?: string
  readonly properties?: Readonly<Record<string, JsonSchema>>
  readonly required?: readonly string[]
  readonly additionalProperties?: boolean
  readonly items?: JsonSchema
}

export interface FunctionDefinition {
  readonly name: string
  readonly description?: string
  readonly strict?: boolean
  readonly parameters: JsonSchema
}

export interface ChatMessage {
  readonly role: string
  readonly content: string
}

export interface ChatRequest {
  model: string
  messages: readonly ChatMessage[]
  temperature: number
  tools: [{ type: 'function'; function: FunctionDefinition }]
  tool_choice: 'required'
}

export interface ToolCall {
  type: string
  /** The arguments are JSON text. */
  function: { name: string; arguments: string }
}

export interface ChatCompletion {
  choices: { finish_reason: string; message: { role: string; tool_calls?: ToolCall[] } }[]
}

/** The body of a failure, of the translation gateway's too. */
export interface GatewayFailure {
  error: { code: string; message: string }
}

/** As a choice's finish reason and as a failure's code. */
export const contentFilter = 'content_filter'

export const splitTranscriptName = 'split_transcript'
export const generateTranscriptName = 'generateTranscript'

/** Codes of failures whose cause a person can mend. The gateways on this computer alone answer with them. */
const modelFaults = [
  'no_language_model',
  'unusable_key_file',
  /** Not one on a server. */
  'not_running',
  'unreachable',
  'refused',
  /** It wants a longer rest, or money. */
  'busy',
  /** The answer can't be used. */
  'misfit',
  'too_long',
  'cut_off',
] as const
export type ModelFault = (typeof modelFaults)[number]
export const isModelFault = (code: unknown): code is ModelFault => modelFaults.includes(code as ModelFault)
