import type { Span } from '../../../engine/alignment/sound/SpeechSound'
import type { AlignedWord } from '../../../engine/Fenra'
import { joinTexts } from './joinTexts'

/** Each call replaces all words that weren't final. */
export type SendWords = (words: readonly AlignedWord[], isFinal: boolean) => void

/** In seconds. Beyond it, words become final as they are, so that hours of them never wait. */
const LONGEST_INTERIM = 120

/**
 * The words of a recording while it is made. First come those that were heard in haste. Whatever is heard again takes
 * their place, and is final.
 */
export class LiveWords {
  private readonly send: SendWords
  private finalUpTo = 0
  /** The last word that was heard again. The text behind it may still take its full stop. */
  private last: readonly AlignedWord[] = []
  private hasty: readonly AlignedWord[] = []

  constructor(send: SendWords) {
    this.send = send
  }

  /** Takes what may still be heard better, in place of what was heard there before. */
  add({ start, end }: Span, words: readonly AlignedWord[]): void {
    if (end <= this.finalUpTo) return
    const before = this.hasty.filter(word => word.start < start)
    const added = words.filter(word => word.start >= this.finalUpTo)
    const behind = this.hasty.filter(word => word.start >= end)
    this.hasty = joinTexts([before, added, behind])
    const [first, last] = [this.hasty[0], this.hasty.at(-1)]
    if (first && last && last.end - first.start > LONGEST_INTERIM) this.settle(last.end, this.hasty)
    else this.sendInterim()
  }

  /** Whether it is too late to hear this again. */
  isFinal({ start }: Span): boolean {
    return start < this.finalUpTo
  }

  /** Takes what was heard again. */
  revise(stretch: Span, words: readonly AlignedWord[]): void {
    if (this.isFinal(stretch)) return
    // Where hearing again has failed.
    const unrevised = this.hasty.filter(word => word.start < stretch.start)
    this.settle(stretch.end, unrevised, words)
  }

  /** All that is left becomes final. */
  finish(): void {
    const rest = this.interim
    this.finalUpTo = Number.POSITIVE_INFINITY
    if (rest.length) this.send(rest, true)
  }

  private get interim() {
    return joinTexts([this.last, this.hasty])
  }

  private settle(end: number, ...texts: (readonly AlignedWord[])[]) {
    const words = joinTexts([this.last, ...texts])
    this.finalUpTo = end
    this.last = words.splice(-1)
    this.hasty = this.hasty.filter(word => word.start >= end)
    if (words.length) this.send(words, true)
    this.sendInterim()
  }

  private sendInterim() {
    this.send(this.interim, false)
  }
}
