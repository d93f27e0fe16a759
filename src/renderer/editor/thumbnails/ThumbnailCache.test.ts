import { expect, test } from 'vitest'
import { ThumbnailCache } from './ThumbnailCache'

function store(cache: ThumbnailCache, signature: string, bytes: number) {
  const drawCall = { projectWidth: 16, projectHeight: 9, sectionDuration: 1, signature }
  cache.setImageData(signature, { width: bytes / 4, height: 1 } as ImageData, drawCall)
}

test('of more than a hundred thumbnails, the one that was read longest ago goes', () => {
  const cache = new ThumbnailCache()
  for (let index = 0; index < 100; index++) store(cache, `${index}`, 4)
  cache.getImageDataEntry('0')
  cache.hasImageData('1')
  store(cache, '100', 4)
  expect(['0', '1', '2', '100'].filter(signature => cache.hasImageData(signature))).toEqual(['0', '2', '100'])
})

test.each([
  ['a b c', 'c'],
  ['a a a b', 'a b'],
])('after %s, each of 4 MB, %s is left', (stored, left) => {
  const cache = new ThumbnailCache()
  for (const signature of stored.split(' ')) store(cache, signature, 4_000_000)
  expect(['a', 'b', 'c'].filter(signature => cache.hasImageData(signature)).join(' ')).toBe(left)
})
