import { expect, test } from 'vitest'
import { getVoiceModelCodes, isFamily } from '../foundation/settings/transcriptionLanguages'
import {
  detectIsHesitation,
  getBaseLanguageCode,
  getEnglishLanguageCodes,
  getNonEnglishLanguageCodes,
  isEnglishLanguageCode,
  isNonEnglishLanguageCode,
} from './languages'

test.each([
  ['UM', 'en-US', true],
  ['Um,', 'en-US', false],
  ['um', 'en', true],
  ['hum', 'fr', true],
  ['hum', 'pt-BR', true],
  ['hum', 'en-GB', false],
  ['uh', 'ja', true],
  ['uh', undefined, true],
  ['ÄH', 'de-DE', true],
])('"%s" in %s is a filler word: %s', (text, code, expected) => {
  expect(detectIsHesitation(text, code)).toBe(expected)
})

test('every locale is English or not, and an unknown one is neither', () => {
  expect(getEnglishLanguageCodes()).toEqual(['en', 'en-US', 'en-GB', 'en-AU'])
  const others = getNonEnglishLanguageCodes()
  expect([others.length, others[0], others.at(-1)]).toEqual([17, 'es', 'it-IT'])
  expect(getBaseLanguageCode('es-MX')).toBe('es')
  expect(getBaseLanguageCode('en-NZ')).toBeUndefined()
  expect([isEnglishLanguageCode('en-NZ'), isNonEnglishLanguageCode('en-NZ')]).toEqual([false, false])
})

test('pickers open two families into their dialects', () => {
  const entries = getVoiceModelCodes()
  expect(entries.map(entry => entry.label)).toEqual([
    'English',
    'Spanish',
    'Brazilian Portuguese',
    'Dutch',
    'French',
    'German',
    'Italian',
  ])
  expect(entries.filter(isFamily).map(family => family.dialects.length)).toEqual([3, 6])
})
