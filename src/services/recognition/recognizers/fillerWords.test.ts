import { expect, test } from 'vitest'
import { countFillers, unifyFillers } from './fillerWords'

test.each([
  ['en', 'Umm, so, Uhh I er mean the umbrella, erm.', 'Um, so, Uh I uh mean the umbrella, um.', 4],
  ['de', 'Ähm, also, hmm, eh wir ähneln uns.', 'Äh, also, hm, eh wir ähneln uns.', 2],
  ['fr', 'Heu, je, je pense, euhh, que heureux.', 'Euh, je, je pense, euh, que heureux.', 2],
  ['pl', 'Um, uh.', 'Um, uh.', 0],
])('in %s, "%s" has the fillers that the application knows', (language, text, unified, count) => {
  expect(unifyFillers(text, language)).toBe(unified)
  expect(countFillers(text, language)).toBe(count)
})
