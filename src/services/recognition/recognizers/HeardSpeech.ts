/** What a recogniser has understood of a stretch of speech. */
export interface HeardSpeech {
  /** With capitals and punctuation. */
  readonly text: string
  /** Such as "en", where the recogniser can tell. */
  readonly language?: string
  /** The recogniser has lost itself in a phrase that repeats without end. */
  readonly isEndless?: boolean
}
