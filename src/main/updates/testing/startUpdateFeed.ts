import { createHash, generateKeyPairSync, type KeyObject, sign } from 'node:crypto'
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { zipSync } from 'fflate'
import { onTestFinished } from 'vitest'
import { getSignedText, type Release } from '../updateFeed'

export const createKeys = () => generateKeyPairSync('ed25519')

/** A feed with a key of its own, for this test. */
export async function startUpdateFeed() {
  const keys = createKeys()
  const files = new Map<string, Uint8Array>()
  const requests: string[] = []
  const holds = { middle: Promise.resolve(), end: Promise.resolve() }
  const server = createServer(async ({ url = '' }, response) => {
    requests.push(url)
    const file = files.get(url)
    if (!file) return void response.writeHead(404).end()
    const half = Math.ceil(file.length / 2)
    response.write(file.subarray(0, half))
    if (url.endsWith('.zip')) await holds.middle
    response.write(file.subarray(half))
    if (url.endsWith('.zip')) await holds.end
    response.end()
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  onTestFinished(() => void server.close().closeAllConnections())

  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/updates`,
    publicKey: keys.publicKey.export({ type: 'spki', format: 'pem' }) as string,
    requests,
    /** `forgery` signs with another key or for another channel, or changes what is served after it was signed. */
    publish(
      channel: string,
      version: string,
      contents: Record<string, string>,
      forgery: {
        key?: KeyObject
        channel?: string
        release?: Partial<Release>
        contents?: Record<string, string>
      } = {},
    ) {
      const archive = pack(contents)
      const facts = {
        version,
        size: archive.length,
        sha256: createHash('sha256').update(archive).digest('hex'),
      }
      const signature = sign(
        null,
        getSignedText(forgery.channel ?? channel, facts),
        forgery.key ?? keys.privateKey,
      ).toString('base64')
      const release: Release = { ...facts, archive: `${version}.zip`, signature, ...forgery.release }
      files.set(`/updates/${channel}.json`, Buffer.from(JSON.stringify(release)))
      files.set(`/updates/${version}.zip`, forgery.contents ? pack(forgery.contents) : archive)
    },
    /** Downloads stop at that place until the returned function is called. */
    hold(place: keyof typeof holds = 'middle'): () => void {
      const { promise, resolve } = Promise.withResolvers<void>()
      holds[place] = promise
      return resolve
    },
  }
}

const pack = (contents: Record<string, string>) =>
  zipSync(Object.fromEntries(Object.entries(contents).map(([name, text]) => [name, Buffer.from(text)])))
