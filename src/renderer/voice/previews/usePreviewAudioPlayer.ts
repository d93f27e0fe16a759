import { useEffect, useState } from 'react'
import { reportErrorAsWarning } from '../../foundation/cloud/reporting/reportErrorAsWarning'
import { sendLocalCommand } from '../../foundation/commands/commandBus'
import { showErrorDialog } from '../../foundation/dialogs/nativeDialogs'
import { onCancel } from '../../foundation/tasks/cancellation'
import { sleep } from '../../foundation/tasks/scheduling'
import { strings } from '../../resources/strings'
import { getUiOptionsState, useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { handleGenerateSpeechError } from '../speech/handleGenerateSpeechError'
import type { TtsProviderConfig } from '../strategies/TtsProviderStrategy'
import type { TtsError } from '../TtsError'
import { generateSpeechPreview } from './generateSpeechPreview'
import { PreviewPlayer } from './PreviewPlayer'

type PreviewState = 'idle' | 'loading' | 'playing'

/** Milliseconds. For a sample from the cache, the spinner would only flicker. */
const minimumLoadingTime = 500

/** What one preview button does. Its preview ends when another one starts, and when the button goes away. */
export function usePreviewAudioPlayer(
  config: TtsProviderConfig | undefined,
  previewId: string,
  text: string,
) {
  const [previewState, setPreviewState] = useState<PreviewState>('idle')
  const [running, setRunning] = useState<AbortController>()
  useEffect(() => () => running?.abort(), [running])

  function togglePreviewPlayPause(): void {
    if (!config || previewState === 'loading') return
    if (getUiOptionsState().isPlaying) sendLocalCommand('pause')
    if (previewState === 'playing') {
      running?.abort()
      return
    }
    const preview = new AbortController()
    sendLocalCommand('updatePreviewPlayingId', previewId)
    onCancel(
      preview.signal,
      useUiOptionsStore.subscribe(state => state.previewPlayingId === previewId || preview.abort()),
    )
    onCancel(preview.signal, () => setPreviewState('idle'))
    setRunning(preview)
    setPreviewState('loading')
    void loadAndPlay(config, text, preview, () => setPreviewState('playing'))
  }

  return { previewState, togglePreviewPlayPause }
}

/** However the preview ends, it is aborted. A sample that is being generated then still reaches the cache. */
async function loadAndPlay(
  config: TtsProviderConfig,
  text: string,
  preview: AbortController,
  onPlaying: () => void,
) {
  const [sample] = await Promise.all([generateSpeechPreview(config, text), sleep(minimumLoadingTime)])
  if (preview.signal.aborted) return
  if (sample.isErr()) {
    preview.abort()
    return explainGenerationFailure(sample.error)
  }
  try {
    const player = new PreviewPlayer(sample.value, () => preview.abort())
    onCancel(preview.signal, () => player.dispose())
    onPlaying()
    player.play()
  } catch (error) {
    preview.abort()
    console.error('Failed to play speech preview. Error: ', error)
    void reportErrorAsWarning(error)
    const { message, title } = strings.errorMessage.generateSpeechPreview.failedToPlayPreview
    await showErrorDialog(message, title)
  }
}

async function explainGenerationFailure(error: TtsError): Promise<void> {
  if (error.type === 'TtsCanceled') return
  console.error('Failed to generate speech preview. Error: ', error)
  void reportErrorAsWarning(new Error(error.message))
  await handleGenerateSpeechError(error)
}
