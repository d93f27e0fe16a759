import { onTestFinished } from 'vitest'
import type { Answer } from '../../../services/frame/Service'
import { Settings } from '../../foundation/settings/Settings'
import { ttsOutputFormatOptions } from '../../voice/strategies/outputQualities'
import { createStrategyForProvider } from '../../voice/strategies/strategySelection'
import type { TtsProvider } from '../../voice/strategies/TtsProviderStrategy'
import { startVoiceServices } from '../../voice/testing/startVoiceServices'

export function configureTestVoice(provider: TtsProvider = 'microsoft') {
  const strategy = createStrategyForProvider(provider)
  const outputFormat = ttsOutputFormatOptions.ultra
  return strategy.applyGenerationSettings(strategy.buildConfig({ id: 'ada' }, 'en'), { outputFormat })
}

/** For an open test editor: a speech service that takes a while for every word, and starts it a tenth late. */
export async function addTestVoice() {
  const services = await startVoiceServices()
  onTestFinished(async () => {
    Settings.ttsPronunciationReplacements = []
    await services.close()
  })
  const voice = {
    /** The texts asked for, with " / " between two lines; tests may empty it. */
    spoken: [] as string[],
    secondsPerWord: 0.5,
    /** Answers in the voice's place, unless it gives nothing. */
    interfere: undefined as ((text: string, call: Parameters<Answer>[0]) => unknown) | undefined,
    configure: configureTestVoice,
  }
  services.answerWith(async call => {
    const body = await call.req.json<{ text: string }>()
    const text = body.text.trimEnd()
    voice.spoken.push(text.replaceAll('\n', ' / '))
    const other = await voice.interfere?.(text, call)
    if (other) return other as Response
    const words = text.split(/\s/)
    const { secondsPerWord } = voice
    return call.json({
      audio: Buffer.alloc(words.length * secondsPerWord * 88_200, 16).toString('base64'),
      audioFormat: 'base_64',
      alignment: {
        words,
        wordStartTimes: words.map((_, index) => index * secondsPerWord + 0.1),
        wordEndTimes: words.map((_, index) => (index + 1) * secondsPerWord - 0.1),
      },
    })
  })
  return voice
}
