import { onTestFinished, vi } from 'vitest'
import type { KelvistaSyncOptions } from '../../../export/kelvista/options/KelvistaSyncOptions'
import { useKelvistaExportStore } from '../../../export/kelvista/options/useKelvistaExportStore'
import { channelFeatures } from '../../../foundation/settings/featureSwitches'
import { Settings } from '../../../foundation/settings/Settings'
import { getNodeShimForCurrentThread } from '../../../foundation/system/nodeShim'
import { processCommandLine } from '../../files/processCommandLine'
import { openUnsavedEditor } from '../../files/testing/openSavedEditor'
import { TestKelvista } from './TestKelvista'

const usualOptions: KelvistaSyncOptions = {
  action: 'send-to-timeline',
  destinationProject: 'new',
  respectLockedTracks: true,
  syncEditPointBehavior: 'stitch-media',
  syncMagicMerge: true,
  captionsType: 'syncDefaultCaptions',
}

/** The test editor with the unsaved words "one two three", beside a video editor of that version. */
export async function openWithKelvista(version: string, features: Partial<typeof channelFeatures> = {}) {
  const [settings, switches] = [{ ...Settings }, { ...channelFeatures }]
  // Noise removal would take the test's tones for noise.
  Object.assign(Settings, {
    autoApplyNoiseReduction: false,
    showImportOptionsDialog: false,
    transcribeOnImport: false,
  })
  const page = await openUnsavedEditor()
  const { editor, messenger } = page
  // Labels need somebody who is signed in.
  Object.assign(channelFeatures, { localSessionMap: false, assetVid: false, aiLabeling: false }, features)
  onTestFinished(() => {
    const { autoApplyNoiseReduction, showImportOptionsDialog, transcribeOnImport } = settings
    Object.assign(Settings, { autoApplyNoiseReduction, showImportOptionsDialog, transcribeOnImport })
    Object.assign(channelFeatures, switches)
    useKelvistaExportStore.setState(useKelvistaExportStore.getInitialState(), true)
  })
  const [major, minor, patch] = version.split('.').map(Number)
  messenger.answer('getApplicationInfoForProtocol', () => ({ path: 'Kelvista.exe', name: 'Kelvista' }))
  messenger.answer('getFileVersion', () => (version ? { major, minor, patch } : null))
  const home = getNodeShimForCurrentThread().os.homedir()
  const kelvista = new TestKelvista(home)
  const imports = vi.spyOn(editor.kelvista, 'importFromKelvista')

  return Object.assign(page, {
    home,
    kelvista,
    /** What the video editor got; nothing when it wasn't called. */
    async handOver(options: Partial<KelvistaSyncOptions> = {}) {
      messenger.sent.length = 0
      await editor.kelvista.exportToKelvista({ ...usualOptions, ...options })
      const address = messenger.sent.find(([command]) => command === 'openExternal')?.[1]
      return address ? kelvista.receive(address as string) : undefined
    },
    /** Until the import that the address asks for has ended. */
    async follow(address: string) {
      await processCommandLine(editor, [address])
      await imports.mock.results.at(-1)?.value
    },
    saveAsTalk: () => editor.saving.saveAsWithTarget(`${page.projects}/Talk`),
  })
}
