import { randomUUID } from 'node:crypto'
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ReadableStream } from 'node:stream/web'
import { pipeIntoFile } from './pipeIntoFile'
import { Refusal } from './Refusal'
import type { Call } from './Service'

/** The members are whatever the client has sent: check each before it is used. */
export async function readJson<Body extends object>(call: Call): Promise<{ [Key in keyof Body]?: unknown }> {
  // The parser's error quotes the body, which may hold a secret.
  const body = await call.req.json().catch(() => undefined)
  if (typeof body !== 'object' || body === null) throw new Refusal(400, 'The body is no JSON object.')
  return body
}

/** Whoever has received it removes it. Its name is ours, never the client's. */
export interface ReceivedFile {
  path: string
  size: number
}

/** Writes the whole body into a new file of the folder, without holding it in memory. */
export const receiveFile = (call: Call, folder: string) => store(openBody(call), folder)

export interface ReceivedForm {
  fields: Map<string, string>
  /** `givenName` comes from outside: it must not become part of a path. */
  files: Map<string, ReceivedFile & { givenName: string }>
}

/** Reads a multipart form, and writes its files into the folder as they arrive. A form that fails leaves none. */
export async function receiveForm(call: Call, folder: string): Promise<ReceivedForm> {
  const { Busboy } = await import('@fastify/busboy')
  const form: ReceivedForm = { fields: new Map(), files: new Map() }
  const writes = new Map<Readable, Promise<ReceivedFile>>()
  const failed = Promise.withResolvers<never>()
  const refuse = () => failed.reject(new Refusal(400, 'The form is damaged or too large.'))
  const contentType = call.req.header('content-type') ?? ''
  if (!/^multipart\/form-data;.*boundary=/i.test(contentType)) throw new Refusal(415, 'A form is expected.')

  const parser = Busboy({ headers: { 'content-type': contentType }, limits: { parts: 100 } })
  const names = new Set<string>()
  parser.on('partsLimit', refuse)
  parser.on('field', (name, value, _isNameCut, isCut) => (isCut ? refuse() : form.fields.set(name, value)))
  parser.on('file', (name, content, givenName) => {
    // The second of one name would push the first out, which nobody would then remove.
    if (names.has(name)) refuse()
    names.add(name)
    content.on('error', refuse)
    const write = store(content, folder)
    write.then(file => form.files.set(name, { ...file, givenName }), failed.reject)
    writes.set(content, write)
  })

  const body = openBody(call)
  try {
    await Promise.race([failed.promise, pipeline(body, parser).catch(refuse)])
    await Promise.race([failed.promise, Promise.all(writes.values())])
    return form
  } catch (error) {
    body.unpipe(parser)
    for (const content of writes.keys()) content.destroy()
    await Promise.allSettled([...writes.values()].map(async write => rm((await write).path)))
    throw error
  }
}

const openBody = ({ req }: Call) =>
  req.raw.body ? Readable.fromWeb(req.raw.body as ReadableStream) : Readable.from([])

async function store(content: Readable, folder: string): Promise<ReceivedFile> {
  const path = join(folder, randomUUID())
  try {
    return { path, size: await pipeIntoFile(content, path, { flags: 'wx', mode: 0o600 }) }
  } catch (error) {
    await rm(path, { force: true })
    throw error
  }
}
