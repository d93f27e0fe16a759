import { expect, test } from 'vitest'
import { decode, encode } from './encoding'
import { fromFrame, toFrame } from './frames'

const failure = Object.assign(new TypeError('No such file'), { code: 'ENOENT' })

test.each([
  ['plain data', { text: 'ä\u2028', list: [1, null, true], nested: { empty: {} } }],
  [
    'what JSON has no word for',
    [undefined, Number.NaN, Number.POSITIVE_INFINITY, -0, 5n, { gone: undefined }],
  ],
  ['dates, maps and sets', [new Date(0), new Map([[{ a: 1 }, new Set([undefined])]])]],
  [
    'bytes and numbers',
    [new Uint8Array([1, 2, 3]), new Float32Array([0.5]), new ArrayBuffer(3), new Uint8Array()],
  ],
  ['a record that looks like a mark', { $shell: 'date', value: 'no' }],
  ['a part of a larger buffer', new Float32Array([1, 2, 3, 4]).subarray(1, 3)],
])('%s arrive as they were sent', (_name, value) => {
  expect(decode(encode(value))).toEqual(value)
  const frame = toFrame([value, 'after'])
  expect(fromFrame(typeof frame === 'string' ? frame : frame.buffer)).toEqual([value, 'after'])
})

test('an error keeps its name, its text and its own fields', () => {
  const received = decode(encode(failure)) as typeof failure
  expect(received).toBeInstanceOf(Error)
  expect({ ...received, name: received.name, message: received.message }).toEqual({
    name: 'TypeError',
    message: 'No such file',
    code: 'ENOENT',
  })
})

test('functions and values that contain themselves are refused', () => {
  const loop: Record<string, unknown> = {}
  loop.self = loop
  expect(() => encode({ run() {} })).toThrow("can't be sent")
  expect(() => encode(loop)).toThrow('contains itself')
  const shared = { a: 1 }
  expect(decode(encode([shared, shared]))).toEqual([shared, shared])
})
