/**
 * Live and prerecorded recognition at `deepgramUrl`, with a token from the token service.
 *
 * Prerecorded: POST a sound file with "Authorization: Token …"; the answer is `PrerecordedResults`, or a failure status
 * with `{ error }`.
 *
 * Live: open a socket with the protocols ["token", token] and send samples as binary messages. After `closeStream` the
 * last `LiveResults` come, and the service closes with 1000. Any other code is a failure, whose reason is a sentence
 * for the user. As a client that has stopped needn't look at the code, `LiveFailure` then comes before it.
 */
export const listenPath = '/v1/listen'

/** One channel of 16-bit samples, low byte first. */
export const liveFormat = { encoding: 'linear16', sample_rate: 16_000 } as const

/** They travel as query parameters. The built-in service reads only the language, the format and `interim_results`. */
export interface ListenOptions {
  punctuate: boolean
  language: string
  model: string
  filler_words: boolean
  tag: string[]
  mip_opt_out: boolean
}

export type LiveOptions = ListenOptions &
  typeof liveFormat & { interim_results: boolean; endpointing: boolean }

/** Sent as JSON text. */
export const closeStream = { type: 'CloseStream' } as const

/** Times are seconds from the start of the sound. Hesitations are words like "uh" and "um". */
export interface ListenWord {
  /** Without capitals and punctuation. */
  word: string
  punctuated_word: string
  start: number
  end: number
  /** The built-in service has none. */
  confidence?: number
}

export interface ListenChannel {
  alternatives: { words: ListenWord[] }[]
}

/**
 * Each has the words since the last final one. Whoever asks for `interim_results` also gets some that aren't final: the
 * next message replaces them.
 */
export interface LiveResults {
  type: 'Results'
  channel: ListenChannel
  is_final: boolean
}

export interface LiveFailure {
  type: 'Error'
  message: string
}

export interface PrerecordedResults {
  metadata: { request_id: string }
  results: { channels: ListenChannel[] }
}
