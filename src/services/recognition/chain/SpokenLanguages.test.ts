import { expect, test } from 'vitest'
import { SpokenLanguages } from './SpokenLanguages'

test.each([
  ['the one of nearly all speech', { fr: 40, en: 4 }, 'fr'],
  ['none for a few words', { fr: 4 }, undefined],
  ['none for an interview in two', { fr: 40, en: 30 }, undefined],
  ['none where the expected one was heard', { fr: 4, en: 40 }, undefined],
])('finds %s', (_name, spoken, other) => {
  const languages = new SpokenLanguages()
  for (const [language, seconds] of Object.entries(spoken)) languages.add(language, seconds)
  expect(languages.findOtherThan('en')).toBe(other)
})
