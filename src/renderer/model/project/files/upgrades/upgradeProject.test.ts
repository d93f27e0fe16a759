import { fileURLToPath } from 'node:url'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { open, openWorkspace } from '../../testing/openWorkspace'
import type { VerboloProject } from '../../VerboloProject'

let workspace: ReturnType<typeof openWorkspace>
beforeAll(() => {
  workspace = openWorkspace()
})
afterAll(() => {
  workspace.dispose()
})
beforeEach(() => {
  for (const method of ['info', 'warn', 'debug'] as const) vi.spyOn(console, method).mockReturnValue()
})

const getParagraphs = ({ transcriptModel }: VerboloProject) =>
  transcriptModel.sectionsModel.sections.map(({ paragraphs }) =>
    paragraphs.map(words => words.map(word => word.displayText).join(' ')),
  )
const getSections = ({ transcriptModel: { sectionsModel } }: VerboloProject) =>
  sectionsModel.getSectionTimes().map(time => sectionsModel.getSectionKeyframeDataAtTime(time))
const getEffects = ({ audioModel }: VerboloProject) =>
  audioModel.getEffects().map((effect, index) => [effect, audioModel.isEffectEnabled(index)])
const getVolume = ({ volumeModel, audioModel }: VerboloProject) =>
  volumeModel
    .volumeTimes()
    .map(time => ({ time: audioModel.timeFromEditIndex(time), ...volumeModel.getVolumeAtTime(time) }))

const microsoftVoice = {
  provider: 'microsoft',
  params: {
    voiceId: 'en-US-JennyNeural',
    language: 'en',
    settings: { style: 'cheerful', speed: 1.2, pitch: 0 },
  },
}

/** What each sample holds for the upgrade that follows its version, as the current version has it. */
const upgraded: Record<string, [look: (project: VerboloProject) => unknown, expected: unknown]> = {
  '05': [getParagraphs, [['One two .', '…', 'Three .']]],
  '06': [getParagraphs, [['so hello again']]],
  '07': [getParagraphs, [['so hello'], ['again']]],
  '08': [
    getEffects,
    [
      ['VSTEffect-Accusonus ERA 4 De-Esser', true],
      ['VSTEffect-Accusonus ERA 4 Noise Remover', true],
      ['VSTEffect-Accusonus ERA 4 Voice EQ', true],
    ],
  ],
  '09': [
    getSections,
    [
      { isTranscribed: true, isAligned: true },
      { isTranscribed: true, isAligned: true },
      { isTranscribed: false, isAligned: false },
    ],
  ],
  '10': [
    getVolume,
    [
      { time: 0, left: 1, right: 1 },
      { time: 0.5, left: 0.8, right: 0 },
      { time: 1.01, left: 0, right: 0.8 },
      { time: 1.5, left: 0.8, right: 0.8 },
      { time: 1.6, left: 0, right: 0 },
    ],
  ],
  '11': [
    getEffects,
    [
      ['VSTEffect-DFN3NoiseRemoval', false],
      ['VSTEffect-Accusonus ERA 4 De-Esser', false],
      ['VSTEffect-Accusonus ERA 4 Voice EQ', true],
    ],
  ],
  '12': [project => project.audioModel.getSources().map(source => source.split('/').at(-1)), ['used.wav']],
  '14': [
    getSections,
    [{ ttsData: { config: microsoftVoice, sentenceHashes: ['8dcf258730535f8e605c4a38b9cafab0'] } }],
  ],
  '15': [project => project.transcript.items.map(item => item.isRepeat), [true, false, false, false]],
  '16': [
    getSections,
    [
      { ttsData: { config: microsoftVoice, sentenceHashes: ['2059e275653de70735131fcb198529f8'] } },
      {
        ttsData: {
          config: { provider: 'elevenlabs', model: 'turbo', params: { voiceId: 'Ada' } },
          sentenceHashes: ['639849f6b368019778991b32434354fc'],
        },
      },
    ],
  ],
  '17': [
    getSections,
    [
      {
        sectionTitle: 'Greeting',
        ttsData: {
          config: {
            provider: 'microsoft',
            params: { voiceId: 'en-US-JennyNeural', language: 'en', settings: { speed: 1.2 } },
          },
          sentenceHashes: ['8dcf258730535f8e605c4a38b9cafab0'],
        },
      },
    ],
  ],
  '18': [
    getSections,
    [
      {
        ttsData: {
          sentenceHashes: ['a'],
          config: { provider: 'elevenlabs', model: 'elevenMultilingualV2', params: { voiceId: 'Ada' } },
        },
      },
    ],
  ],
  '19': [
    getSections,
    [
      {
        avatarData: {
          selectedAvatar: 'Ada',
          shouldRegenerate: false,
          options: { provider: 'pipio', aspectRatio: '16:9' },
        },
      },
      { avatarData: { selectedAvatar: 'Bo', shouldRegenerate: true } },
    ],
  ],
}

test.each(Object.entries(upgraded))(
  'a project of version %s is brought up to date',
  async (version, [look, expected]) => {
    const project = await open(fileURLToPath(new URL(`samples/version${version}.verbolo`, import.meta.url)))
    try {
      expect(look(project)).toEqual(expected)
      expect(project.metadata.getMeta('verboloProjectVersion')).toBe('20')
      expect([project.isDirty(), project.canUndo]).toEqual([true, false])
    } finally {
      project.dispose()
    }
  },
)
