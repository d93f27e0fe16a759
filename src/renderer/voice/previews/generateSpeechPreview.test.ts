import { readdirSync, statSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { Settings } from '../../foundation/settings/Settings'
import { installNodeTestShim } from '../../foundation/testing/nodeTestShim'
import { buildConfigWithOptions } from '../strategies/strategySelection'
import type { TtsProviderConfig } from '../strategies/TtsProviderStrategy'
import { startVoiceServices } from '../testing/startVoiceServices'
import { generateSpeechPreview } from './generateSpeechPreview'

const shim = installNodeTestShim()
const services = await startVoiceServices()
afterAll(() => services.close().then(shim.dispose))

const configOf = (speed: number, language = 'de') =>
  buildConfigWithOptions({ id: 'microsoft-espeak-de', provider: 'microsoft' }, language, { speed })
const preview = async (config: TtsProviderConfig) =>
  (await generateSpeechPreview(config, 'Hallo'))._unsafeUnwrap()

test('a sample is generated once for all that shapes its sound, and only a whole one is used', async () => {
  const { provider, params } = configOf(1)
  const path = await preview({ provider, params })
  expect(readdirSync(dirname(path))).toHaveLength(1)
  const { size, mtimeMs } = statSync(path)
  expect(size).toBeGreaterThan(10_000)

  writeFileSync(path.replace(/\.wav$/, '-left-by-a-crash.wav'), 'RIFF')
  expect(await preview({ params, provider })).toBe(path)
  expect(statSync(path).mtimeMs).toBe(mtimeMs)

  expect(await preview(configOf(1.5))).not.toBe(path)
  Settings.ttsPronunciationReplacements = [{ source: 'Hallo', replacement: 'Hello' }]
  expect(await preview({ provider, params })).not.toBe(path)
})

test('a language without a preview text is refused', async () => {
  expect((await generateSpeechPreview(configOf(1, 'ja'), 'Hallo'))._unsafeUnwrapErr()).toEqual({
    type: 'Unknown',
    message: 'Generating preview - no preview text for language. ja',
  })
})
