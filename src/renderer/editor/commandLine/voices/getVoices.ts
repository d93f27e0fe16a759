import { getNodeShimForCurrentThread } from '../../../foundation/system/nodeShim'
import { summarizeCustomVoice } from '../../../voice/catalog/storedVoice'
import { CustomVoiceEditor, type CustomVoiceRecord } from '../../../voice/customVoices/CustomVoiceEditor'
import { ensureAndGetProviderVoices } from '../../../voice/lists/providerVoiceCache'
import { isCustomVoiceSummary, type TtsVoiceSummary } from '../../../voice/lists/TtsVoiceSummary'
import { filterVoices, type VoiceFilters } from './filterVoices'

export type CliVoice = TtsVoiceSummary & {
  readonly name: string
  /** The same in every run. A custom voice shares its `id` with the voice that it is made from. */
  readonly cliId: string
  readonly storedCustomVoice?: CustomVoiceRecord
}

const providers = ['elevenlabs', 'microsoft'] as const
const completed = 'completed'

/** The user's own voices first. Throws when no provider answers. */
export async function getVoices(filters: VoiceFilters): Promise<{ voices: CliVoice[]; status: string }> {
  const lists = await Promise.all(providers.map(provider => ensureAndGetProviderVoices(provider)))
  const answered = providers.filter((_provider, index) => lists[index].isOk())
  if (answered.length === 0) throw new Error('Unable to list voices. All voice sources are unavailable.')

  const customVoices = new CustomVoiceEditor().getAllVoices().flatMap(record => {
    const summary = answered.includes(record.providerConfig.provider) && summarizeCustomVoice(record)
    return summary ? toCliVoice(summary, record) : []
  })
  const providerVoices = lists.flatMap(list => list.unwrapOr([])).map(voice => toCliVoice(voice))
  return {
    voices: filterVoices([...customVoices, ...providerVoices], filters),
    status:
      answered.length === providers.length
        ? completed
        : `${completed} with warnings: 1 voice source unavailable`,
  }
}

export async function selectVoice(voiceId: string, { language, gender }: VoiceFilters): Promise<CliVoice> {
  const { voices, status } = await getVoices({ language, gender })
  const voice = voices.find(({ cliId }) => cliId === voiceId.toLowerCase())
  if (voice) return voice
  throw new Error(
    `Voice not found: ${voiceId}${status === completed ? '' : `; voice lookup status: ${status}`}`,
  )
}

function toCliVoice(voice: TtsVoiceSummary, storedCustomVoice?: CustomVoiceRecord): CliVoice {
  const isCustom = isCustomVoiceSummary(voice)
  const identity = isCustom ? ['custom', voice.storeId] : [voice.provider, voice.id]
  const digest = getNodeShimForCurrentThread().crypto.hash(JSON.stringify(identity), 'md5', 'hex')
  const name = isCustom ? voice.label : voice.metadata.displayName
  return { ...voice, name, cliId: `voice-${digest}`, storedCustomVoice }
}
