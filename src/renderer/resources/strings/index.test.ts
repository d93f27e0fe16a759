import { expect, test } from 'vitest'
import { strings } from './index'

const { wordCount } = strings.edit.wordCount
const { voiceItem, voiceCloning } = strings.generateAudio
const voice = { metadata: { gender: 'female', languageSummaries: [{}, {}], description: 'Calm' } } as const

test.each([
  [wordCount('project', 0, 0), 'There is 0 word/0 character in your project.'],
  [wordCount('selection', 1, 5), 'There is 1 word/5 characters in your selection.'],
  [wordCount('project', 2, 1), 'There are 2 words/1 character in your project.'],
  [strings.settings.fillerWords.hesitationsOnly('fr-FR'), 'Hesitations only (euh, hum)'],
  [strings.openingProject(''), 'Opening Project...'],
  [strings.savingProject(), 'Saving Project...'],
  [
    strings.errorMessage.readProjectNetworkSources.detail(['\\\\one', '\\\\two']),
    'This project contains media from unknown network sources:\n\n\\\\one\n\\\\two\n\nOnly continue if you trust this project.',
  ],
  [voiceItem.stylesLabel(1), undefined],
  [voiceItem.stylesLabel(2), '• 2 Styles'],
  [voiceItem.languagesDescription(['en-US']), ''],
  [voiceItem.languagesDescription(['en-US', 'es-MX']), 'I speak English (US) and Spanish (Mexican).'],
  [voiceItem.languagesDescription(['de', 'fr', 'it']), 'I speak German, French, and Italian.'],
  [voiceItem.metadataDescription('es-MX', voice), 'Spanish (Mexican) (Multilingual) • Feminine'],
  [
    voiceItem.accessibility.description('es-MX', voice, ['es-MX', 'en-US']),
    'Spanish (Mexican), Multilingual,\nFeminine Calm\nI speak Spanish (Mexican) and English (US).',
  ],
  [
    voiceCloning.edit.deleteCloneConfirmationDialogMessage(0),
    'Are you sure you want to delete this voice clone? 0 saved voices created from it will also be deleted.',
  ],
])('%s', (text, expected) => {
  expect(text).toBe(expected)
})
