import { randomUUID } from 'node:crypto'
import { createReadStream, createWriteStream } from 'node:fs'
import { mkdir, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import type { UploadedChunk } from '../../../protocols/captionService'
import type { ReceivedFile } from '../../frame/bodies'
import { Expiry } from '../../frame/Expiry'
import { Refusal } from '../../frame/Refusal'

/** Nothing tells us of a cancelled upload. A client waits 30 seconds for a chunk. */
const FORGOTTEN_AFTER_MILLISECONDS = 60_000
/** More than a day of sound, in the client's chunks of 10 MB. */
const MOST_CHUNKS = 200

interface OpenUpload {
  readonly folder: string
  readonly sizes: Map<number, number>
  readonly expiry: Expiry
  joining?: Promise<void>
  isWhole?: boolean
}

/** Whoever has taken it removes it. */
export interface WholeUpload {
  readonly path: string
  remove(): Promise<void>
}

/** Files that arrive in chunks. A client repeats a request whose answer it has missed, so each step can be repeated. */
export class Uploads {
  private readonly workFolder: string
  private readonly uploads = new Map<unknown, OpenUpload>()

  constructor(workFolder: string) {
    this.workFolder = workFolder
  }

  create(): string {
    const id = randomUUID()
    const folder = join(this.workFolder, id)
    const expiry = new Expiry(FORGOTTEN_AFTER_MILLISECONDS, () => {
      this.uploads.delete(id)
      void removeFolder(folder)
    })
    this.uploads.set(id, { folder, sizes: new Map(), expiry })
    return id
  }

  /** Moves the file away. */
  async addChunk(id: unknown, chunkNumber: number, { path, size }: ReceivedFile): Promise<UploadedChunk> {
    const upload = this.find(id)
    if (!Number.isInteger(chunkNumber) || chunkNumber < 1 || chunkNumber > MOST_CHUNKS || upload.joining) {
      throw new Refusal(400, 'The upload takes no such chunk.')
    }
    await mkdir(upload.folder, { recursive: true })
    await rename(path, join(upload.folder, String(chunkNumber)))
    upload.sizes.set(chunkNumber, size)
    return { chunkNumber, size }
  }

  async complete(id: unknown, expected: unknown): Promise<void> {
    const upload = this.find(id)
    const { folder, sizes } = upload
    const hasArrived = (chunk: Partial<UploadedChunk> | null, index: number) =>
      chunk?.chunkNumber === index + 1 && sizes.has(index + 1) && chunk.size === sizes.get(index + 1)
    if (
      !Array.isArray(expected) ||
      !sizes.size ||
      expected.length !== sizes.size ||
      !expected.every(hasArrived)
    ) {
      throw new Refusal(400, 'The chunks are not those that have arrived.')
    }
    upload.joining ??= pipeline(
      async function* () {
        for (let number = 1; number <= sizes.size; number++) {
          yield* createReadStream(join(folder, String(number)))
          await rm(join(folder, String(number)))
        }
      },
      createWriteStream(wholeFileIn(folder)),
    )
    await upload.joining
    upload.isWhole = true
  }

  /** All of them, or none. */
  take(ids: readonly unknown[]): WholeUpload[] {
    const uploads = ids.map(id => this.find(id))
    if (!uploads.every(upload => upload.isWhole)) throw new Refusal(400, 'The upload is not complete.')
    for (const id of ids) this.uploads.delete(id)
    return uploads.map(({ folder, expiry }) => {
      expiry.cancel()
      return { path: wholeFileIn(folder), remove: () => removeFolder(folder) }
    })
  }

  private find(id: unknown): OpenUpload {
    const upload = this.uploads.get(id)
    if (!upload) throw new Refusal(404, 'There is no such upload.')
    upload.expiry.renew()
    return upload
  }
}

const wholeFileIn = (folder: string) => join(folder, 'whole')

const removeFolder = (folder: string) =>
  rm(folder, { recursive: true, force: true, maxRetries: 5 }).catch(error =>
    console.error('Unable to remove an upload', error),
  )
