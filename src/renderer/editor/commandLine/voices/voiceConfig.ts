import type { GenerateVoiceoverInput } from '../../../../cli/invocation'
import {
  convertStoredToRuntimeConfig,
  createStrategyForProvider,
  parseConfig,
} from '../../../voice/strategies/strategySelection'
import type { TtsProviderConfig } from '../../../voice/strategies/TtsProviderStrategy'
import type { VoiceOptionField } from '../../../voice/strategies/voiceOptions'
import type { CliVoice } from './getVoices'

/** A custom voice keeps its model, and has saved options and a saved language. */
export function getVoiceSetup({ provider, storedCustomVoice }: CliVoice) {
  const config = storedCustomVoice && convertStoredToRuntimeConfig(storedCustomVoice.providerConfig)
  return {
    strategy: createStrategyForProvider(provider, config?.model),
    saved: config && parseConfig(config),
  }
}

/** Throws for a parameter that the voice doesn't take. */
export function buildVoiceConfig(
  voice: CliVoice,
  { language, voiceParameters = {} }: Pick<GenerateVoiceoverInput, 'language' | 'voiceParameters'>,
): TtsProviderConfig {
  const { strategy, saved } = getVoiceSetup(voice)
  const schema = strategy.buildOptionsSchema(voice)
  const options = { ...saved?.settings }
  for (const [name, text] of Object.entries(voiceParameters)) {
    if (!Object.hasOwn(schema, name)) {
      throw new Error(
        `This voice does not accept CLI ${name} parameters. Omit them to use its default or saved settings.`,
      )
    }
    options[name] = parseVoiceParameter(name, text, schema[name])
  }
  const spoken = language || saved?.language || voice.metadata.languageSummaries[0]?.language || 'en'
  return strategy.buildConfig(voice, spoken, options)
}

function parseVoiceParameter(name: string, text: string, field: VoiceOptionField) {
  if (field.type === 'select') return text
  if (field.type === 'boolean') {
    if (text === 'true' || text === 'false') return text === 'true'
    throw new Error(`Voice ${name} must be true or false.`)
  }
  const number = Number(text)
  if (text.trim() && number >= field.min && number <= field.max) return number
  throw new Error(`Voice ${name} must be a number between ${field.min} and ${field.max}.`)
}
