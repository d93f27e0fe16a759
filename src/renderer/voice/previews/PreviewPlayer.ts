import type { AudioFilePreview } from '../../../engine/Fenra'
import { showErrorDialog } from '../../foundation/dialogs/nativeDialogs'
import { Settings } from '../../foundation/settings/Settings'
import { getFenra } from '../../model/project/engine/getFenra'
import { strings } from '../../resources/strings'

const updateIntervalMilliseconds = 100

/** Plays a file on the chosen output device, and tells when it has stopped or couldn't start. */
export class PreviewPlayer {
  private readonly simplePreview: AudioFilePreview
  private readonly onStop: () => void
  private poll?: ReturnType<typeof setInterval>

  /** Throws for a file that can't be read. */
  constructor(path: string, onStop: () => void) {
    this.simplePreview = getFenra().createAudioFilePreview(path)
    this.onStop = onStop
  }

  play(): void {
    clearInterval(this.poll)
    try {
      if (Settings.outputDeviceIndex !== null)
        this.simplePreview.setOutputDeviceIndex(Settings.outputDeviceIndex)
      this.simplePreview.play()
    } catch (error) {
      console.warn('Unable to play the preview', error)
      void showErrorDialog(strings.errorMessage.outputDeviceDisconnected)
      this.onStop()
      return
    }
    this.poll = setInterval(() => {
      if (this.simplePreview.isPlaying()) return
      clearInterval(this.poll)
      this.onStop()
    }, updateIntervalMilliseconds)
  }

  /** Silences it for good, without telling. */
  dispose(): void {
    clearInterval(this.poll)
    this.simplePreview.pause()
    this.simplePreview.dispose()
  }
}
