// Before there were custom voices, a voice with its options was a preset. Old stores still hold the user's own.
import { PresetEditor } from '../../foundation/settings/PresetEditor'
import { StaticSettings } from '../../foundation/system/persistentStore'
import type { SpeechLanguageCode } from '../../resources/languages'
import { strings } from '../../resources/strings'

export interface TtsPreset {
  label: string
  /** A locale such as "en-US". */
  langFamily: string
  pitch: number
  speed: number
  style: string
  /** The voice's id at Microsoft. */
  voiceModel: string
  gender: number
}

const [neither, feminine, masculine] = [0, 1, 2]
const names = strings.generateAudio.presets
const defaultPresetId = 'default-en'

export const defaultSettingsForLanguage = (langFamily: SpeechLanguageCode) => ({
  label: names.defaultForLanguage(strings.textToSpeechLanguageDisplayStrings[langFamily]),
  langFamily,
  pitch: 1,
  speed: 1,
  style: 'Default',
})

const preset = (locale: SpeechLanguageCode, name: string, gender: number, others?: Partial<TtsPreset>) => ({
  ...defaultSettingsForLanguage(locale),
  voiceModel: `${locale}-${name}Neural`,
  gender,
  ...others,
})

const basePresets = {
  [defaultPresetId]: preset('en-US', 'JennyMultilingual', feminine, { label: names.default }),
  'friendly-feminine-voice': preset('en-US', 'Jane', feminine, {
    label: names.friendlyFeminineVoice,
    style: 'Friendly',
  }),
  'conversational-masculine-voice': preset('en-US', 'Davis', masculine, {
    label: names.conversationalMasculineVoice,
    style: 'Chat',
  }),
  'narrator-voice': preset('en-US', 'Steffan', masculine, { label: names.narratorVoice }),
  'witness-protection-voice': preset('en-US', 'Guy', neither, {
    label: names.witnessProtectionVoice,
    style: 'Newscast',
    pitch: 0.7,
  }),
  'tiny-contraptions-voice': preset('en-US', 'Jason', masculine, {
    label: names.tinyContraptionsVoice,
    style: 'Excited',
    pitch: 0.84,
    speed: 2,
  }),
}

const internationalFlyoutPresets = [
  preset('en-US', 'JennyMultilingual', feminine),
  preset('en-GB', 'Ryan', masculine, { style: 'Chat' }),
  preset('en-AU', 'Annette', feminine),
  preset('nl-NL', 'Maarten', masculine),
  preset('fr-FR', 'Denise', feminine),
  preset('de-DE', 'Conrad', masculine),
  preset('it-IT', 'Isabella', feminine),
  preset('pt-BR', 'Francisca', feminine),
  preset('es-ES', 'Alvaro', masculine),
  preset('es-AR', 'Elena', feminine),
  preset('es-CL', 'Lorenzo', masculine),
  preset('es-CO', 'Gonzalo', masculine),
  preset('es-MX', 'Jorge', masculine),
  preset('es-PE', 'Alex', masculine),
]

export const factoryPresets: Readonly<Record<string, TtsPreset>> = {
  ...basePresets,
  ...Object.fromEntries(internationalFlyoutPresets.map(entry => [`default-${entry.langFamily}`, entry])),
}

export const createTtsPresetEditor = () =>
  new PresetEditor(factoryPresets, defaultPresetId, StaticSettings.ttsSettingsPresetsFileName)
