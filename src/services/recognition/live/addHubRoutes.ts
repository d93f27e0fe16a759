import { randomUUID } from 'node:crypto'
import {
  builtInCaptionBase,
  captionPaths,
  hubEvents,
  hubMethods,
  type RealtimeSession,
  realtimeHubPath,
} from '../../../protocols/captionService'
import { addHub } from '../../frame/addHub'
import { Refusal } from '../../frame/Refusal'
import type { Routes } from '../../frame/Service'
import type { WithChain } from '../shareChain'
import { LiveSession } from './LiveSession'

/** Live recognition over the caption service's hub. A connection holds one session, so its id means nothing here. */
export function addHubRoutes(routes: Routes, withChain: WithChain) {
  routes.get(builtInCaptionBase + captionPaths.sessionId, call =>
    call.json({ sessionId: randomUUID() } satisfies RealtimeSession),
  )

  addHub(routes, realtimeHubPath, client => {
    let session: LiveSession | undefined
    let ended: Promise<void> | undefined
    client.onClose(() => session?.abandon())

    return {
      async [hubMethods.startSession](_sessionId, _configurationId, language) {
        if (session) throw new Refusal(409, 'A session has been started already.')
        session = new LiveSession(withChain, {
          languageCode: String(language),
          wantsInterim: true,
          send: results => client.send(hubEvents.receiveTranscript, results),
        })
        ended = session.finished.then(
          () => client.send(hubEvents.sessionStopped),
          (error: Error) => client.send(hubEvents.receiveError, error.message),
        )
        await session.started
        client.send(hubEvents.sessionStarted)
      },

      [hubMethods.streamAudio](audio) {
        if (!session || typeof audio !== 'string') throw new Refusal(400, 'No session takes this sound.')
        session.write(Buffer.from(audio, 'base64'))
      },

      async [hubMethods.stopSession]() {
        session?.end()
        await ended
      },
    }
  })
}
