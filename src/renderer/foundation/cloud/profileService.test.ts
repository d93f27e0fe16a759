import { expect, test } from 'vitest'
import { withoutStockPicture } from './profileService'

test.each([
  ['https://www.gravatar.com/avatar/1?d=mm&s=80', 'https://www.gravatar.com/avatar/1?d=404&s=80'],
  ['https://pictures.example/gravatar.com?d=mm', 'https://pictures.example/gravatar.com?d=mm'],
  ['no address', 'no address'],
])('the picture %s is asked for as %s', (given, asked) => expect(withoutStockPicture(given)).toBe(asked))
