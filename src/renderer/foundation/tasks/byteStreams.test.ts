import { expect, test } from 'vitest'
import { readStreamChunks, streamOf } from './byteStreams'
import { neverCanceled } from './cancellation'

test.each([0, 9_000_001])('%i bytes come out of a stream as they went in', async length => {
  const bytes = new Uint8Array(length).map((_, index) => index % 251)
  const blob = await readStreamChunks(streamOf(bytes), neverCanceled)
  expect(Buffer.from(await blob.arrayBuffer()).equals(bytes)).toBe(true)
})
