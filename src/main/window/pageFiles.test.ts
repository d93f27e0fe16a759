import { expect, test, vi } from 'vitest'
import { createPageFileServer } from './pageFiles'

const answer = createPageFileServer('/app/page')

test('a page gets the files of its folder', () => {
  expect(answer({ path: '/assets/a%20b.js' })).toMatchObject({ body: { file: '/app/page/assets/a b.js' } })
})

test.each([
  '/',
  '/../main/main.js',
  '/%2e%2e/main/main.js',
  '/a/..%2f..%2fsecret',
  '/%',
  '//etc/passwd/..',
  '/%3Cb%3E/../..',
])('a page gets nothing for %s', path => {
  vi.spyOn(console, 'error').mockReturnValueOnce()
  const { status, body } = answer({ path })
  expect(status).toBe(400)
  expect(body).not.toContain('<')
})
