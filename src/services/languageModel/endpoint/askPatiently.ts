import { setTimeout as pause } from 'node:timers/promises'
import { ModelFailure } from '../ModelFailure'

/** Many take only so many questions a minute, and a model may have to be loaded first. */
const longestRestInSeconds = 70
const firstRestInSeconds = 0.5

/** A failure that may pass by itself. */
export class PassingFailure extends ModelFailure {
  /** In seconds, as the server wants it. Nothing where it broke off, perhaps in the middle of an answer. */
  readonly rest: number | undefined
  /** In seconds, for all rests together. */
  readonly longestRest: number

  constructor(
    code: ModelFailure['code'],
    message: string,
    rest?: number,
    longestRest = longestRestInSeconds,
  ) {
    super(502, code, message)
    this.rest = rest
    this.longestRest = longestRest
  }
}

/**
 * Gives a busy server its rest, and asks one that broke off once more, though both answers may be paid for. Neither is
 * to end a translation of thousands of questions.
 */
export async function askPatiently<Answer>(ask: () => Promise<Answer>, signal: AbortSignal): Promise<Answer> {
  let [rested, hasBroken] = [0, false]
  for (let shortest = firstRestInSeconds; ; shortest *= 2) {
    try {
      return await ask()
    } catch (error) {
      if (!(error instanceof PassingFailure)) throw error
      const isBroken = error.rest === undefined
      const rest = Math.max(shortest, error.rest ?? 0)
      if ((isBroken && hasBroken) || rested + rest > error.longestRest) throw error
      hasBroken ||= isBroken
      rested += rest
      await pause(1000 * rest, undefined, { signal })
    }
  }
}
