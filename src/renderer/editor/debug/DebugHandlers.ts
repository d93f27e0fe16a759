import { auth_service_default } from '../../foundation/cloud/signIn/authService'
import {
  type CommandHandlers,
  registerHandlers,
  sendCommand,
  unregisterHandlers,
} from '../../foundation/commands/commandBus'
import { getUiOptionsState, type UpdateType } from '../../stores/useUiOptionsStore'
import { getVoicesMetadata } from '../../voice/lists/getVoicesMetadata'
import { clearAllProviderVoices } from '../../voice/lists/providerVoiceCache'
import type { ProjectEditor } from '../ProjectEditor'
import { performance_recorder_default } from './PerformanceRecorder'
import { ProgressSimulations } from './ProgressSimulations'
import { createProjectTools } from './projectTools'
import { sampleDialogs } from './sampleDialogs'
import { setSetting } from './setSetting'
import { simulatedFailures } from './simulatedFailures'

/** What the Debug menu asks of the page. Nothing else relies on it. */
export class DebugHandlers {
  private readonly editor: ProjectEditor
  private readonly progress = new ProgressSimulations()

  constructor(editor: ProjectEditor) {
    this.editor = editor
  }

  /** Returns what ends that. */
  registerHandlers(): () => void {
    const { progress } = this
    const handlers = registerHandlers<CommandHandlers>({
      ...createProjectTools(this.editor),
      ...sampleDialogs,
      ...simulatedFailures,
      debugSetSetting: (_event, ...setting) => setSetting(...setting),

      debugProgressDeterminate: () => progress.showDeterminate(),
      debugProgressIndeterminate: () => progress.showIndeterminate(),
      debugProgressKelvistaSync: () => progress.showOfType('kelvistaSync', null),
      debugProgressModal: () => progress.showOfType('modal', 'Debugging model progress'),
      debugToggleAlignerUpdateUI: () => toggleUpdateWidget('alignerUpdate', true),
      debugToggleVerboloUpdateUI: () => toggleUpdateWidget('appUpdate', false),

      debugSaveMetrics: () => performance_recorder_default.writeToFile(),
      debugTranscriptDiff: async () =>
        (await import('./transcriptDiff/compareTranscriptFiles')).compareTranscriptFiles(),

      debugClearAccessToken() {
        console.debug('Clearing access token')
        return auth_service_default.clearAccessToken()
      },
      debugClearRefreshToken() {
        console.debug('Clearing refresh token')
        return auth_service_default.clearRefreshToken()
      },
      debugRefreshAccessToken: refreshAccessToken,

      debugClearCachedVoices() {
        console.debug('Clearing cached voices')
        clearAllProviderVoices()
      },
      printUnfilteredVoices,
    })
    return () => {
      unregisterHandlers(handlers)
      progress.stop()
    }
  }
}

function toggleUpdateWidget(type: UpdateType, isButton: boolean) {
  if (getUiOptionsState().updateWidgetState.show) sendCommand('hideUpdateWidget')
  else sendCommand('showUpdateWidget', type, isButton)
}

async function refreshAccessToken() {
  const { getAccessToken, refreshTokens } = auth_service_default
  await getAccessToken().catch(error => console.error('Unable to read the access token', error))
  await refreshTokens()
    .then(() => getAccessToken())
    .catch(error => console.error('Unable to refresh the access token', error))
}

async function printUnfilteredVoices() {
  for (const provider of ['microsoft', 'elevenlabs'] as const) {
    const voices = await getVoicesMetadata(provider)
    if (voices.isOk()) console.info(`The voices of ${provider}:`, JSON.stringify(voices.value, null, 2))
  }
}
