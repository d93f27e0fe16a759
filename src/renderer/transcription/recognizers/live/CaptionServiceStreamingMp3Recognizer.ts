import { type HubConnection, HubConnectionBuilder, HubConnectionState, LogLevel } from '@microsoft/signalr'
import { hubEvents, hubMethods } from '../../../../protocols/captionService'
import { getErrorFromUnknown } from '../../../foundation/tasks/errors'
import { withinTime } from '../../../foundation/tasks/withinTime'
import { encodeBytes } from '../../../foundation/values/bytes'
import type { ErrorCallback, LiveRecognizer, ResultCallback } from '../Recognizer'
import type { HubConnectionConfig } from './getHubConnectionConfig'
import { LiveTranscript, STOP_TIMEOUT_MS } from './LiveTranscript'
import { StreamingSpeechSampler } from './StreamingSpeechSampler'

const SERVER_TIMEOUT_MS = 10_000
const SESSION_START_TIMEOUT_MS = 3000

/** Streams plain samples, whatever its name says, over the caption service's hub. It never reconnects. */
export class CaptionServiceStreamingMp3Recognizer implements LiveRecognizer {
  readonly resultCallbacks: ResultCallback[]
  readonly errorCallbacks: ErrorCallback[]
  private readonly config: HubConnectionConfig
  private readonly languageCode: string
  private readonly transcript: LiveTranscript
  private readonly sampler = new StreamingSpeechSampler()
  private readonly sessionStart = Promise.withResolvers<void>()
  private sessionStarted = false
  private connection: HubConnection | undefined
  private stopping: Promise<void> | undefined

  constructor(config: HubConnectionConfig, languageCode: string) {
    this.config = config
    this.languageCode = languageCode
    this.transcript = new LiveTranscript(languageCode)
    this.resultCallbacks = this.transcript.resultCallbacks
    this.errorCallbacks = this.transcript.errorCallbacks
    // It may fail before `initialize` has come to wait for it.
    this.sessionStart.promise.catch(() => {})
  }

  async initialize(): Promise<void> {
    const { sessionId, realtimeConfigurationId } = this.config
    const connection = this.createConnection()
    this.connection = connection
    try {
      await connection.start()
      await connection.invoke(hubMethods.startSession, sessionId, realtimeConfigurationId, this.languageCode)
      const tooLate = `Timed out waiting for caption service SessionStarted event after ${SESSION_START_TIMEOUT_MS}ms`
      await withinTime(this.sessionStart.promise, SESSION_START_TIMEOUT_MS, tooLate)
    } catch (error) {
      console.error('Caption Service error during init: ', error)
      this.hangUp()
      throw error
    }
  }

  async processSamples(sampleRate: number, samples: Float32Array): Promise<boolean> {
    const { connection } = this
    if (!connection)
      throw new Error('Must initialize caption service mp3 recognizer before processing samples')
    if (connection.state !== HubConnectionState.Connected || !this.sessionStarted) return false
    const audio = encodeBytes(this.sampler.processSamples(sampleRate, samples), 'base64')
    try {
      await connection.invoke(hubMethods.streamAudio, audio)
    } catch (error) {
      if (!this.stopping) throw error
    }
    return true
  }

  stop(): Promise<void> {
    if (this.connection) this.stopping ??= this.waitForLastWords(this.connection)
    return this.stopping ?? Promise.resolve()
  }

  getFinalizedItems() {
    return this.transcript.finalizedItems
  }

  private createConnection(): HubConnection {
    const { signalRHubUrl, accessToken } = this.config
    const connection = new HubConnectionBuilder()
      .withUrl(signalRHubUrl, { withCredentials: false, accessTokenFactory: () => accessToken })
      .withServerTimeout(SERVER_TIMEOUT_MS)
      // Below that it logs the socket's address, which holds the token.
      .configureLogging(LogLevel.Warning)
      .build()
    connection.on(hubEvents.sessionStarted, () => {
      this.sessionStarted = true
      this.sessionStart.resolve()
    })
    connection.on(hubEvents.receiveTranscript, results => this.transcript.onTranscript(results))
    connection.on(hubEvents.receiveError, message => this.fail(new Error(message)))
    connection.on(hubEvents.sessionStopped, () => {
      this.sessionStarted = false
    })
    connection.onclose(error => {
      const isOver = !this.connection
      this.hangUp()
      if (error && !isOver) this.fail(error)
    })
    return connection
  }

  private fail(error: Error) {
    this.sessionStarted = false
    this.sessionStart.reject(error)
    this.transcript.onError(error)
  }

  /** Hanging up before the service has answered would lose whatever was said since the last pause. */
  private async waitForLastWords(connection: HubConnection) {
    const answered = connection.invoke(hubMethods.stopSession).catch(error => console.warn(error))
    const tooLate = 'Caption service recognizer timed out on closing connection. Ignoring error.'
    try {
      await withinTime(answered, STOP_TIMEOUT_MS, tooLate)
    } catch (error) {
      this.transcript.onError(getErrorFromUnknown(error))
    } finally {
      this.hangUp()
    }
  }

  private hangUp() {
    const { connection } = this
    this.connection = undefined
    this.sessionStarted = false
    for (const event of Object.values(hubEvents)) connection?.off(event)
    connection?.stop().catch(error => console.warn(error))
  }
}
