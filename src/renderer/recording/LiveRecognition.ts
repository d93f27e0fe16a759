import { isOnline } from '../foundation/cloud/onlineStatus'
import { reportErrorAsWarning } from '../foundation/cloud/reporting/reportErrorAsWarning'
import { Settings } from '../foundation/settings/Settings'
import { getErrorFromUnknown } from '../foundation/tasks/errors'
import type { LiveRecognizer, ResultCallback } from '../transcription/recognizers/Recognizer'
import { SpeechEngineFactory } from '../transcription/recognizers/SpeechEngineFactory'

/** The words of one recording. Nothing here throws: whatever becomes of the recognizer, the recording goes on. */
export class LiveRecognition {
  /** With any of them, words are missing. */
  readonly errors: Error[] = []
  onWords: ResultCallback = () => {}
  private recognizer: LiveRecognizer | undefined
  private chunkNumber = 0
  private stopping: Promise<void> | undefined

  async start(languageCode: string): Promise<void> {
    try {
      if (!isOnline()) throw new Error("Can't initialize recognizer, since Verbolo is in offline mode")
      const recognizer = await new SpeechEngineFactory().makeRealTimeRecognizer(languageCode)
      // The recording was given up meanwhile.
      if (this.stopping) return await recognizer.stop()
      recognizer.resultCallbacks.push((words, isFinal) => this.guard(() => this.onWords(words, isFinal)))
      recognizer.errorCallbacks.push(error => this.fail(error))
      this.recognizer = recognizer
    } catch (error) {
      this.fail(error)
    }
  }

  processSamples(sampleRate: number, samples: Float32Array): void {
    const { recognizer } = this
    if (!recognizer || this.stopping) return
    void this.guard(async () => {
      if (Settings.errorSimulation.failTranscriptionFromVendor) {
        throw new Error('This is a simulated error in recording-command-handler.')
      }
      // A copy, for the recorder fills its buffer again while a slow connection still holds it.
      const wasTaken = await recognizer.processSamples(sampleRate, samples.slice(), ++this.chunkNumber)
      if (!wasTaken) throw new Error('Recognizer failed due to an unspecified error')
    })
  }

  /** Waits for the last words. */
  stop(): Promise<void> {
    this.stopping ??= this.recognizer?.stop() ?? Promise.resolve()
    return this.stopping
  }

  private async guard(step: () => unknown): Promise<void> {
    try {
      await step()
    } catch (error) {
      this.fail(error)
    }
  }

  private fail(error: unknown): void {
    console.warn('Transcription failed, but recording will continue until user stops', error)
    this.errors.push(getErrorFromUnknown(error))
    void reportErrorAsWarning(error)
    void this.stop()
  }
}
