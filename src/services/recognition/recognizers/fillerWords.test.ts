import { expect, test } from 'vitest'
import { countFillers, unifyFillers } from './fillerWords'

test.each([
  ['en', 'Umm, so, Uhh I er mean the umbrella, erm.', 'Um, so, Uh I uh mean the umbrella, um.', 4],
  ['de', 'Ähm, also, hmm, eh wir ähneln uns.', 'Äh, also, hm, eh wir ähneln uns.', 2],
  ['fr', 'Heu, je, je pense, euhh, que heureux.', 'Euh, je, je pense, euh, que heureux.', 2],
  ['en', 'The, er, ER was full.', 'The, uh, ER was full.', 1],
  ['de', 'Die, ehm, EM war groß.', 'Die, äh, EM war groß.', 1],
  ['fr', 'Il a, heu, eu lieu.', 'Il a, euh, eu lieu.', 1],
  ['es', 'Son, eh, 5 mm.', 'Son, eh, 5 mm.', 1],
  ['it', 'Sono, ehm, 5 mm.', 'Sono, ehm, 5 mm.', 1],
  ['pl', 'Um, uh.', 'Um, uh.', 0],
])('in %s, "%s" has the fillers that the application knows', (language, text, unified, count) => {
  expect(unifyFillers(text, language)).toBe(unified)
  expect(countFillers(text, language)).toBe(count)
})
