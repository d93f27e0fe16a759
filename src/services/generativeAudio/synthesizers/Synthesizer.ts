import type { SpokenWord } from '../reading/readAloud'

/** Speaks a few sentences at a time, off this thread. */
export interface Synthesizer {
  /** How many passages it speaks at once. */
  readonly width: number
  /** How long they should be, in proportion to those that suit a quick one. */
  readonly passageLength: number
  /** Undefined where the voice can say none of the words. */
  speak(passage: Passage, signal: AbortSignal): Promise<Speech | undefined>
  dispose(): void
}

export interface Passage {
  /** Nothing in them may be taken for an instruction. */
  readonly words: readonly SpokenWord[]
  readonly voice: string
  /** Factors: 1 is the voice's own. */
  readonly speed: number
  readonly pitch: number
}

/** For a synthesiser that reads text. */
export interface WrittenPassage extends Omit<Passage, 'words'> {
  /** What is said for each, with its mark. */
  readonly words: readonly string[]
}

/** With a short pause before and after it, so that it can follow another. */
export interface Speech {
  readonly samples: Int16Array
  /** The same for all passages of one voice and pitch. */
  readonly sampleRate: number
  /** In seconds, for each word of which the synthesiser knows it. */
  readonly wordStarts: readonly (number | undefined)[]
  /** Of the last word. */
  readonly end: number
}
