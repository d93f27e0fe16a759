import { contentFilter } from '../../../protocols/languageModel'
import { findJson } from '../findCall'
import type { ModelAnswer } from '../LanguageModel'
import { createFilterFailure } from '../ModelFailure'
import { getMember, parseJson } from '../outsideJson'

/** What an endpoint answers, put together from its pieces. One that comes whole is a single piece. */
export class Completion {
  private content = ''
  private given: unknown
  private finishReason: unknown
  private hasThoughts = false
  /** By us, not by the server. */
  isStopped = false

  get length(): number {
    return this.content.length + (typeof this.given === 'string' ? this.given.length : 0)
  }

  /** Not only in its text. */
  get hasCall(): boolean {
    return this.given !== undefined
  }

  get showsThoughts(): boolean {
    return this.hasThoughts || this.content.includes('<think>')
  }

  /** Nothing of use has come before the limit. Many models don't show their thoughts. */
  get isCutOffInThoughts(): boolean {
    if (this.finishReason !== 'length') return false
    const given = typeof this.given === 'string' ? parseJson(this.given) : this.toAnswer().given
    return given === undefined && (this.showsThoughts || this.length === 0)
  }

  add(piece: unknown): void {
    const choice = getMember(piece, 'choices', 0)
    const message = getMember(choice, 'delta') ?? getMember(choice, 'message')
    const content = getMember(message, 'content')
    if (typeof content === 'string') this.content += content
    this.hasThoughts ||= Boolean(getMember(message, 'reasoning_content') || getMember(message, 'reasoning'))
    this.finishReason = getMember(choice, 'finish_reason') ?? this.finishReason

    const call = getMember(message, 'tool_calls', 0)
    // Of several calls only the first counts.
    if (getMember(call, 'index')) return
    const given = getMember(call, 'function', 'arguments')
    const isNext = typeof given === 'string' && typeof this.given === 'string'
    this.given = isNext ? this.given + given : (given ?? this.given)
  }

  cutOff(): void {
    this.finishReason = 'length'
    this.isStopped = true
  }

  toAnswer(): ModelAnswer {
    if (this.finishReason === contentFilter) throw createFilterFailure()
    return { given: this.given ?? findJson(this.content), isCutOff: this.finishReason === 'length' }
  }
}
