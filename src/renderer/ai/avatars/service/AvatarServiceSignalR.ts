import type { HubConnection } from '@microsoft/signalr'
import { err, ok, type Result } from 'neverthrow'
import { type AvatarHubEvents, avatarPaths, subscribeToAvatarGeneration } from '../../../../protocols/avatars'
import { auth_service_default } from '../../../foundation/cloud/signIn/authService'
import { getErrorFromUnknown } from '../../../foundation/tasks/errors'
import { getAvatarServiceUrl } from './avatarRequests'

/** The id of the finished render, or why there is none. */
type Outcome = Result<string, string>

/** Hears how one generation goes. Each has its own: one that is cancelled must not hang up on the next. */
export class AvatarServiceSignalR {
  /** Whether the service has died, and begun anew without knowing of this generation. */
  isGenerationLost = false
  onProgressUpdate: ((update: AvatarHubEvents['ProgressUpdate']) => void) | undefined
  private connection: HubConnection | undefined
  private isDisconnected = false
  private outcome: Outcome | undefined
  private readonly ended = Promise.withResolvers<void>()

  async connectAndSubscribe(requestId: string): Promise<void> {
    try {
      await this.subscribe(requestId)
    } catch (error) {
      if (!isUnauthorized(error)) {
        if (!this.isDisconnected) console.error('Error connecting to SignalR hub:', error)
        throw error
      }
      console.info('Unauthorized access, attempting to refresh tokens')
      await auth_service_default.refreshTokens()
      await this.subscribe(requestId)
    }
  }

  /** Also hears what has come before the call. */
  async waitForCompletion(): Promise<Outcome> {
    await this.ended.promise
    return this.outcome!
  }

  /** For good. Ends the wait, and never fails. */
  async disconnect(): Promise<void> {
    this.isDisconnected = true
    this.onProgressUpdate = undefined
    this.end(err('The connection was closed.'))
    await this.connection?.stop().catch(error => console.error('Error stopping SignalR connection:', error))
  }

  private async subscribe(requestId: string): Promise<void> {
    const connection = await createConnection()
    if (this.isDisconnected) throw new Error('SignalR connection is not initialized')
    this.connection = connection
    this.setupEventHandlers(connection)
    const subscribe = () => connection.invoke(subscribeToAvatarGeneration, requestId)
    // To the service it is a new client.
    connection.onreconnected(() =>
      subscribe().catch(error => {
        this.isGenerationLost = true
        this.end(err(getErrorFromUnknown(error).message))
      }),
    )
    await connection.start()
    console.info('SignalR connection established')
    await subscribe()
  }

  private setupEventHandlers(connection: HubConnection): void {
    const on = <Name extends keyof AvatarHubEvents>(
      name: Name,
      handle: (payload?: AvatarHubEvents[Name]) => void,
    ) => connection.on(name, handle)
    on('ProgressUpdate', update => {
      console.debug('Avatar progress', update)
      if (update) this.onProgressUpdate?.(update)
    })
    on('VideoCompleted', completion =>
      this.end(
        completion?.RenderId
          ? ok(completion.RenderId)
          : err('Invalid payload received: missing id or videoUrl'),
      ),
    )
    on('VideoFailed', failure => {
      // It holds even against a completion that nobody has asked for yet.
      this.outcome = undefined
      this.end(err(failure?.ErrorMessage ?? 'The generation has failed.'))
    })
    // Only after the last attempt to reconnect.
    connection.onclose(() => this.end(err('The connection to the service is lost.')))
  }

  private end(outcome: Outcome): void {
    this.outcome ??= outcome
    this.ended.resolve()
  }
}

async function createConnection(): Promise<HubConnection> {
  const { HubConnectionBuilder, LogLevel } = await import('@microsoft/signalr')
  return (
    new HubConnectionBuilder()
      .withUrl(getAvatarServiceUrl(avatarPaths.hub), {
        withCredentials: false,
        // Asked anew for every reconnect: a generation can outlast a token.
        accessTokenFactory: async () => (await auth_service_default.getAccessToken()).token,
      })
      .withAutomaticReconnect()
      // Below that it logs the socket's address, which holds the token.
      .configureLogging(LogLevel.Warning)
      .build()
  )
}

/** Of a refused negotiation the client hands on nothing but the text. */
const isUnauthorized = (error: unknown) => getErrorFromUnknown(error).message.includes("Status code '401'")
