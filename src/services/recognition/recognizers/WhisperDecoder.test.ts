import { type InferenceSession, Tensor } from 'onnxruntime-node'
import { expect, test } from 'vitest'
import { WhisperDecoder } from './WhisperDecoder'

const [END, TIME, COUNT] = [0, 30, 32]

/** Its memory is the tokens themselves, and each text goes on as the sum of all that stands before it demands. */
function createSession() {
  const session = {
    looks: 0,
    inputNames: ['input_ids', 'past_key_values.0.decoder.key'],
    inputMetadata: [
      {
        name: 'past_key_values.0.decoder.key',
        isTensor: true,
        type: 'float32',
        shape: ['batch', 1, 'length', 1],
      },
    ],
    async run(inputs: Record<string, Tensor>) {
      session.looks++
      const known = [...(inputs['past_key_values.0.decoder.key'].data as Float32Array)]
      const added = Array.from(inputs.input_ids.data as BigInt64Array, Number)
      const scores = new Float32Array(added.length * COUNT)
      added.forEach((token, index) => {
        known.push(token)
        const sum = known.reduce((sum, one) => sum + one, 0)
        const next = known.length > 25 ? END : 1 + ((sum * 7) % 20)
        scores[index * COUNT + next] = 5
        scores[index * COUNT + TIME] = 9
      })
      return {
        logits: new Tensor('float32', scores, [1, added.length, COUNT]),
        'present.0.decoder.key': new Tensor('float32', Float32Array.from(known), [1, 1, known.length, 1]),
      }
    },
  }
  return session
}

test('a guess saves time, and changes nothing of the text, however wrong it is', async () => {
  const session = createSession()
  const rules = { end: END, forbidden: [], forbiddenAtStart: [], firstTime: TIME }
  const decoder = new WhisperDecoder(session as unknown as InferenceSession, rules)
  const heard = new Tensor('float32', new Float32Array(1), [1, 1, 1])
  const write = async (guess?: number[]) => {
    session.looks = 0
    return { ...(await decoder.write(heard, { first: [3, 4], longest: 40, guess })), looks: session.looks }
  }
  const plain = await write()
  expect(plain.tokens).toHaveLength(24)
  expect(plain).toMatchObject({ looks: 25, isEndless: false })

  const { tokens } = plain
  for (const [guess, mostLooks] of [
    [[...tokens], 3],
    [tokens.toSpliced(8, 1, 29), 5],
    [tokens.toSpliced(8, 2), 6],
    [tokens.toReversed(), 25],
  ] as const) {
    const again = await write([...guess])
    expect(again.tokens).toEqual(tokens)
    expect(again.confidence).toBeCloseTo(plain.confidence)
    expect(again.looks).toBeLessThanOrEqual(mostLooks)
  }
})
