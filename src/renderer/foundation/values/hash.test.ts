import { createHash } from 'node:crypto'
import { expect, test } from 'vitest'
import { createHashForString, cryptography } from './hash'

test('hashes are the standard ones', () => {
  expect(createHashForString('')).toBe('d41d8cd98f00b204e9800998ecf8427e')
  const text = 'Grüße 👋'.repeat(3000)
  expect(createHashForString(text)).toBe(createHash('md5').update(text).digest('hex'))
  for (const encoding of ['hex', 'base64', 'base64url'] as const) {
    expect(cryptography.hash(text, 'sha256', encoding)).toBe(
      createHash('sha256').update(text).digest(encoding),
    )
  }
})
