// Writes small models in ONNX's format, which stand in for large ones.

/** The little of Protocol Buffers that an ONNX file needs. A field is a whole number, a text, bytes, or a message. */
type Field = [number: number, value: number | string | Uint8Array | Field[]]

function encode(fields: Field[]): Buffer {
  const varint = (value: number): number[] =>
    value < 128 ? [value] : [(value % 128) + 128, ...varint(value >> 7)]
  return Buffer.concat(
    fields.flatMap(([number, value]) => {
      if (typeof value === 'number') return [Buffer.from([...varint(number << 3), ...varint(value)])]
      const bytes = Array.isArray(value) ? encode(value) : Buffer.from(value)
      return [Buffer.from([...varint((number << 3) | 2), ...varint(bytes.length)]), bytes]
    }),
  )
}

export const [FLOAT, INT64] = [1, 7]
export const [INPUT, OUTPUT] = [11, 12]

export function port(direction: number, name: string, type: number, shape: (number | string)[]): Field {
  const dimensions = shape.map((size): Field => [1, [[typeof size === 'string' ? 2 : 1, size]]])
  const tensorType: Field[] = [
    [1, type],
    [2, dimensions],
  ]
  return [
    direction,
    [
      [1, name],
      [2, [[1, tensorType]]],
    ],
  ]
}

export const operation = (type: string, inputs: string[], output: string): Field => [
  1,
  [...inputs.map((input): Field => [1, input]), [2, output], [4, type]],
]

export const constant = (name: string, shape: number[], values: Float32Array): Field => [
  5,
  [...shape.map((size): Field => [1, size]), [2, FLOAT], [8, name], [9, new Uint8Array(values.buffer)]],
]

export const onnxFile = (...graph: Field[]) =>
  encode([
    [1, 8],
    [8, [[2, 17]]],
    [7, [[2, 'toy'], ...graph]],
  ])
