import { randomUUID } from 'node:crypto'
import { rm } from 'node:fs/promises'
import {
  closeStream,
  type LiveFailure,
  listenPath,
  liveFormat,
  type PrerecordedResults,
} from '../../../protocols/listen'
import { receiveFile } from '../../frame/bodies'
import type { Routes } from '../../frame/Service'
import type { WithChain } from '../shareChain'
import { asChannel } from '../wireWords'
import { LiveSession } from './LiveSession'

const closeCodes = { normal: 1000, unsupportedData: 1003, failure: 1011 }
/** Some 17 hours, as the client encodes them. */
const MOST_BYTES_OF_FILE = 1_000_000_000

/** Recognition without jobs: of a file in one request, and of live sound over a plain socket. */
export function addListenRoutes(routes: Routes, workFolder: string, withChain: WithChain) {
  routes.post(
    listenPath,
    async call => {
      const { path } = await receiveFile(call, workFolder)
      try {
        const { words } = await withChain(call.req.raw.signal, (chain, signal) =>
          chain.recognizeFile(path, call.req.query('language') ?? 'en', { signal }),
        )
        const results = { channels: [asChannel(words)] }
        return call.json({ metadata: { request_id: randomUUID() }, results } satisfies PrerecordedResults)
      } finally {
        await rm(path, { force: true })
      }
    },
    { access: 'transcription', maxBytes: MOST_BYTES_OF_FILE },
  )

  routes.socket(
    listenPath,
    (socket, { searchParams }) => {
      if (Object.entries(liveFormat).some(([name, value]) => searchParams.get(name) !== String(value))) {
        return socket.close(closeCodes.unsupportedData, 'Only 16-bit samples at 16 kHz are understood.')
      }
      const session = new LiveSession(withChain, {
        languageCode: searchParams.get('language') ?? 'en',
        wantsInterim: searchParams.get('interim_results') === 'true',
        send: results => socket.send(JSON.stringify(results)),
      })
      socket.on('message', (data: Buffer, isBinary) => {
        if (isBinary) session.write(data)
        else if (data.includes(`"${closeStream.type}"`)) session.end()
      })
      socket.on('close', () => session.abandon())
      session.finished.then(
        () => socket.close(closeCodes.normal),
        ({ message }: Error) => {
          if (session.hasEnded) socket.send(JSON.stringify({ type: 'Error', message } satisfies LiveFailure))
          socket.close(closeCodes.failure, message)
        },
      )
    },
    { access: 'transcription' },
  )
}
