import type { OpenLine } from './PluginFeed'

/** The line from the mixing worker, past the page, to the media host. */
export function openSocketLine(
  address: string,
  ...[onAnswer, onEnd]: Parameters<OpenLine>
): ReturnType<OpenLine> {
  const socket = new WebSocket(address.replace(/^http/, 'ws'))
  const early: Float32Array<ArrayBuffer>[] = []
  socket.binaryType = 'arraybuffer'
  socket.onopen = () => {
    for (const samples of early.splice(0)) socket.send(samples)
  }
  socket.onmessage = ({ data }) => onAnswer(new Float32Array(data))
  socket.onclose = onEnd
  return {
    send(samples) {
      if (socket.readyState === WebSocket.CONNECTING) early.push(samples)
      else socket.send(samples)
    },
    close: () => socket.close(),
  }
}
