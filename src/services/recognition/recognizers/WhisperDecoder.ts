import { type InferenceSession, Tensor } from 'onnxruntime-node'

export interface Written {
  readonly tokens: readonly number[]
  /** The mean logarithm of the tokens' chances. */
  readonly confidence: number
  /** Whether it had to be stopped: a phrase then repeats without end. */
  readonly isEndless: boolean
  /** For the very first token, the scores of all that may follow it. They tell of the sound as a whole. */
  readonly firstScores: Float32Array
}

interface WritingOptions {
  /** Stands before the text: where it starts, its language, perhaps a text that went before. */
  readonly first: readonly number[]
  /** In tokens. */
  readonly longest: number
  /** A text that will be much the same. It changes nothing but the time that this takes. */
  readonly guess?: readonly number[]
  /** Called each time that the model has looked at some tokens. */
  readonly onAdvance?: () => void
}

export interface WritingRules {
  readonly end: number
  readonly forbidden: readonly number[]
  readonly forbiddenAtStart: readonly number[]
  /** All from here on are times, which nobody wants either. */
  readonly firstTime: number
}

type Memory = Record<string, Tensor>

/** To look at so many guessed tokens takes hardly longer than at one. */
const MOST_GUESSED = 20
/** A text finds back to the guess behind so many tokens that it lacks. */
const MOST_SKIPPED = 6

/**
 * Writes down what the encoder has heard, always with the likeliest token. The library's own way doesn't tell how likely
 * it is that nobody speaks, nor how sure the text is, and encodes the sound anew for each text.
 */
export class WhisperDecoder {
  private readonly session: InferenceSession
  private readonly rules: WritingRules
  private readonly nothingYet: Memory

  constructor(session: InferenceSession, rules: WritingRules) {
    this.session = session
    this.rules = rules
    const memories = session.inputMetadata.flatMap(input =>
      input.isTensor && input.name.startsWith('past_key_values.') ? [input] : [],
    )
    this.nothingYet = Object.fromEntries(
      memories.map(({ name, shape: [, heads, , width] }) => [
        name,
        new Tensor('float32', new Float32Array(0), [1, Number(heads), 0, Number(width)]),
      ]),
    )
  }

  async write(heard: Tensor, { first, longest, guess = [], onAdvance }: WritingOptions): Promise<Written> {
    let { scores, memory } = await this.look(heard, first)
    const [firstScores] = scores
    scores = scores.slice(-1)
    let guessed: readonly number[] = []
    let place = 0
    const tokens: number[] = []
    let chances = 0
    for (;;) {
      onAdvance?.()
      let next: number
      let right = -1
      do {
        right++
        next = this.choose(scores[right], tokens.length === 0)
        chances += getLogChance(scores[right], next)
        if (next === this.rules.end || tokens.length === longest) {
          const isEndless = next !== this.rules.end
          return { tokens, confidence: chances / (tokens.length + 1), isEndless, firstScores }
        }
        tokens.push(next)
      } while (next === guessed[right])

      place += right
      const found = guess.slice(place, place + MOST_SKIPPED).indexOf(next)
      if (found !== -1) place += found + 1
      guessed = found === -1 ? [] : guess.slice(place, place + MOST_GUESSED)
      const known = first.length + tokens.length - 1
      ;({ scores, memory } = await this.look(heard, [next, ...guessed], shorten(memory, known)))
    }
  }

  /** Gives the scores of what may follow each of the tokens. */
  private async look(heard: Tensor, tokens: readonly number[], memory?: Memory) {
    const inputs: Memory = {
      input_ids: new Tensor('int64', BigInt64Array.from(tokens, BigInt), [1, tokens.length]),
      encoder_hidden_states: heard,
      use_cache_branch: new Tensor('bool', [memory !== undefined], [1]),
      ...(memory ?? this.nothingYet),
    }
    const known = this.session.inputNames.map(name => [name, inputs[name]])
    const outputs = await this.session.run(Object.fromEntries(known))
    const all = outputs.logits.data as Float32Array
    const count = all.length / tokens.length
    const next = Object.keys(this.nothingYet).map(name => {
      // Only the first answer holds what is remembered of the sound.
      const isKept = memory && name.includes('.encoder.')
      return [name, isKept ? memory[name] : outputs[name.replace('past_key_values', 'present')]]
    })
    return {
      scores: tokens.map((_, index) => all.subarray(index * count, (index + 1) * count)),
      memory: Object.fromEntries(next) as Memory,
    }
  }

  private choose(scores: Float32Array, isFirst: boolean): number {
    const { forbidden, forbiddenAtStart, firstTime } = this.rules
    for (const token of forbidden) scores[token] = -Infinity
    if (isFirst) for (const token of forbiddenAtStart) scores[token] = -Infinity
    scores.fill(-Infinity, firstTime)
    let best = 0
    for (let token = 1; token < scores.length; token++) if (scores[token] > scores[best]) best = token
    return best
  }
}

export function getLogChance(scores: Float32Array, token: number): number {
  let highest = -Infinity
  for (const score of scores) if (score > highest) highest = score
  let sum = 0
  for (const score of scores) sum += Math.exp(score - highest)
  return scores[token] - highest - Math.log(sum)
}

/** Wrong guesses have left their traces behind the first `length` tokens. */
function shorten(memory: Memory, length: number): Memory {
  return Object.fromEntries(
    Object.entries(memory).map(([name, tensor]) => {
      const [, heads, oldLength, width] = tensor.dims
      if (name.includes('.encoder.') || oldLength === length) return [name, tensor]
      const values = new Float32Array(heads * length * width)
      for (let head = 0; head < heads; head++) {
        const first = head * oldLength * width
        const kept = (tensor.data as Float32Array).subarray(first, first + length * width)
        values.set(kept, head * length * width)
      }
      return [name, new Tensor('float32', values, [1, heads, length, width])]
    }),
  )
}
