import { expect, test } from 'vitest'
import { reasonOf } from './failures'

test.each([
  ['EFBIG: file too large, write', 'takes no file of this size'],
  ['Error writing trailer of file:/talk.mp3: File too large', 'takes no file of this size'],
  ['EIO: i/o error, write', 'connected'],
  ['Error writing /talk.mp3: Input/output error', 'connected'],
  ['Error writing trailer of file:/talk.mp3: Transport endpoint is not connected', 'connected'],
  ["ENOENT: no such file or directory, rename 'a.partial' -> 'talk.wav'", 'folder'],
  // A source that was cut off, on a healthy disk.
  ['[matroska,webm] File ended prematurely\ntalk.mka: Input/output error', 'talk.mka'],
])('of “%s” a user is told: … %s', (message, reason) => {
  expect(reasonOf(new Error(message))).toContain(reason)
})
