import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'

const width = 32
const float = 6
const uint32 = 4
const string = 8
const list = 9

const asUint32 = (value: number) => Buffer.from(new Uint32Array([value]).buffer)
const asUint64 = (value: number) => Buffer.from(new BigUint64Array([BigInt(value)]).buffer)
const asString = (value: string) => Buffer.concat([asUint64(Buffer.byteLength(value)), Buffer.from(value)])

const number = (value: number) => [asUint32(uint32), asUint32(value)]
const text = (value: string) => [asUint32(string), asString(value)]
const listOf = (type: number, values: Buffer[]) => [
  asUint32(list),
  asUint32(type),
  asUint64(values.length),
  ...values,
]

/**
 * A language model of 100 kB in the GGUF format. All its weights are zero, so it takes the first sign of its vocabulary
 * that it may: its texts are "aaaaaaaa", its number is 1, and its lists have one item.
 */
export function writeEmptyModel(path: string): string {
  const signs = createSigns('a"}],:{[1')
  const end = signs.push('<|end|>') - 1
  const ordinary = 1
  const control = 3
  const values: Record<string, Buffer[]> = {
    'general.architecture': text('llama'),
    'llama.block_count': number(1),
    'llama.context_length': number(8192),
    'llama.embedding_length': number(width),
    'llama.feed_forward_length': number(width),
    'llama.attention.head_count': number(1),
    'llama.attention.layer_norm_rms_epsilon': [asUint32(float), Buffer.from(new Float32Array([1e-5]).buffer)],
    'llama.rope.dimension_count': number(width),
    'tokenizer.ggml.model': text('gpt2'),
    'tokenizer.ggml.pre': text('gpt-2'),
    'tokenizer.ggml.tokens': listOf(string, signs.map(asString)),
    'tokenizer.ggml.token_type': listOf(
      uint32 + 1,
      signs.map((_, index) => asUint32(index === end ? control : ordinary)),
    ),
    'tokenizer.ggml.merges': listOf(string, [asString('a b')]),
    'tokenizer.ggml.bos_token_id': number(end),
    'tokenizer.ggml.eos_token_id': number(end),
  }

  const squares = ['attn_q', 'attn_k', 'attn_v', 'attn_output', 'ffn_gate', 'ffn_up', 'ffn_down']
  const tensors: [name: string, shape: number[]][] = [
    ['token_embd', [width, signs.length]],
    ['output', [width, signs.length]],
    ['output_norm', [width]],
    ['blk.0.attn_norm', [width]],
    ['blk.0.ffn_norm', [width]],
    ...squares.map((name): [string, number[]] => [`blk.0.${name}`, [width, width]]),
  ]
  let size = 0
  const descriptions = tensors.flatMap(([name, shape]) => {
    const start = size
    size += 4 * shape.reduce((product, length) => product * length)
    const type = 0
    return [
      asString(`${name}.weight`),
      asUint32(shape.length),
      ...shape.map(asUint64),
      asUint32(type),
      asUint64(start),
    ]
  })
  const head = Buffer.concat([
    Buffer.from('GGUF'),
    asUint32(3),
    asUint64(tensors.length),
    asUint64(Object.keys(values).length),
    ...Object.entries(values).flatMap(([name, value]) => [asString(name), ...value]),
    ...descriptions,
  ])
  const padding = (32 - (head.length % 32)) % 32
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, Buffer.concat([head, Buffer.alloc(padding + size)]))
  return path
}

/** One for each byte, written as byte-level vocabularies do it: what can't be seen becomes a character from 256 on. */
function createSigns(first: string): string[] {
  const bytes = Array.from({ length: 256 }, (_, byte) => byte)
  const isSeen = (byte: number) => (byte > 32 && byte < 127) || (byte > 160 && byte !== 173)
  const unseen = bytes.filter(byte => !isSeen(byte))
  const firstBytes = [...Buffer.from(first)]
  return [...firstBytes, ...bytes.filter(byte => !firstBytes.includes(byte))].map(byte =>
    String.fromCharCode(isSeen(byte) ? byte : 256 + unseen.indexOf(byte)),
  )
}
