import type { LoopbackServer } from '../server/LoopbackServer'
import type { Window } from '../windows/Window'
import { decode, encode } from './encoding'
import { type SyncRequest, socketPath, syncPath } from './protocol'

/** Brings the pages' sockets and synchronous requests to the link of their window. */
export function servePageMessages(server: LoopbackServer, findWindow: (id: number) => Window | undefined) {
  const read = (query: URLSearchParams) => ({
    window: findWindow(Number(query.get('window'))),
    document: query.get('document') ?? '',
  })

  server.serveSocket(socketPath, (socket, query) => {
    const { window, document } = read(query)
    if (window) window.link.connect(socket, document)
    else socket.close()
  })
  server.serve(syncPath, async request => {
    const { window, document } = read(request.query)
    if (!window) return { status: 404 }
    const message = decode(Buffer.from(await request.readBody()).toString()) as SyncRequest
    const answer = await window.whileBlocked(() => window.link.answerSync(message, document))
    return { headers: { 'content-type': 'application/json' }, body: encode(answer) }
  })
}
