import { expect, test } from 'vitest'
import { word } from '../../model/transcript/testing/speech'
import { getCreateButtonFace } from './createButtonFace'

const spoken = word('spoken', 0, 1)
const typed = word('typed', 1, 2, { scriptOnly: true })
const placeholder = word('', 0, 1, { scriptOnly: true, isPlaceholder: true })
const ttsData = { config: {}, sentenceHashes: [] }

test.each([
  ['a recording among typed words', [typed, spoken], undefined, true, 'userAudio'],
  ['a recording, before the profile is known', [spoken], undefined, false, 'generate'],
  ['typed words', [typed], undefined, true, 'generate'],
  ['generated speech', [spoken], ttsData, true, 'generatedSpeech'],
  ['a voice whose words were all deleted', [placeholder], ttsData, true, 'generate'],
])('a scene of %s', (_name, flatItems, ttsData, hasCheckedProfile, face) => {
  const section = { startTime: 0, paragraphs: [flatItems], ttsData }
  expect(getCreateButtonFace({ section, flatItems }, hasCheckedProfile)).toBe(face)
})
