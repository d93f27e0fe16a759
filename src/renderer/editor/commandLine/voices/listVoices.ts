import type { ListVoicesInput } from '../../../../cli/invocation'
import type { VoiceOptionField } from '../../../voice/strategies/voiceOptions'
import { writeOutput } from '../actions/writeOutput'
import { type CliVoice, getVoices } from './getVoices'
import { getVoiceSetup } from './voiceConfig'

export async function listVoices({ filePath, ...filters }: ListVoicesInput) {
  const { voices, status } = await getVoices(filters)
  const count = voices.length
  await writeOutput(filePath, JSON.stringify({ count, ...toCliVoiceListing(voices), status }, null, 2))
  return { filePath, count, status }
}

/** Most voices take the same parameters, which would fill most of the file if each had its own. */
function toCliVoiceListing(voices: readonly CliVoice[]) {
  const parameterSets: object[] = []
  const indexByText = new Map<string, number>()
  const summaries = voices.map(voice => {
    const parameters = describeParameters(voice)
    const text = JSON.stringify(parameters)
    if (!indexByText.has(text)) indexByText.set(text, parameterSets.push(parameters) - 1)
    return { ...toCliVoiceSummary(voice), parameterSet: indexByText.get(text) }
  })
  return { parameterSets, voices: summaries }
}

function toCliVoiceSummary({ cliId, name, kind, metadata }: CliVoice) {
  const { gender, languageSummaries, age, useCase, featuredLanguages, description } = metadata
  const fields = {
    id: cliId,
    name,
    kind,
    gender,
    languageDetails: languageSummaries,
    age,
    useCase,
    featuredLanguages: [...featuredLanguages],
    description,
  }
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value?.length))
}

function describeParameters(voice: CliVoice) {
  const { strategy, saved } = getVoiceSetup(voice)
  const general = strategy.buildOptionsSchema()
  return Object.fromEntries(
    Object.entries(strategy.buildOptionsSchema(voice)).map(([name, field]) => [
      name,
      {
        type: typeof field.default,
        default: saved?.settings[name] ?? general[name].default,
        ...getRange(field),
      },
    ]),
  )
}

function getRange(field: VoiceOptionField) {
  if (field.type === 'boolean') return {}
  if (field.type === 'select') return { options: field.options }
  const { min, max, precision, step } = field
  return { min, max, precision, step }
}
