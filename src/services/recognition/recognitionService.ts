import { Readable } from 'node:stream'
import { OnDemand } from '../../engine/programs/OnDemand'
import {
  type AlignerModelName,
  alignerArchiveFolder,
  alignerModelLanguages,
  getAlignerArchivePath,
} from '../../protocols/alignerModels'
import { Refusal } from '../frame/Refusal'
import type { Routes, Service } from '../frame/Service'
import { findAcousticModel } from '../models/installedModels'
import { failures } from './failures'
import { addJobRoutes } from './jobs/addJobRoutes'
import { addHubRoutes } from './live/addHubRoutes'
import { addListenRoutes } from './live/addListenRoutes'
import { shareChain } from './shareChain'

/** Speech becomes timed words. Four protocols lead to one `chain/SpeechChain.ts`, which is the file to read next. */
export const recognitionService: Service = (routes, context) => {
  const withChain = shareChain(context)
  addJobRoutes(routes, context.workFolder, withChain)
  addHubRoutes(routes, withChain)
  addListenRoutes(routes, context.workFolder, withChain)
  addModelDownloads(routes)
}

function addModelDownloads(routes: Routes) {
  const names = Object.keys(alignerModelLanguages) as AlignerModelName[]
  // Other users of this computer may ask, too, and hundreds of times at once: all get the same bytes, piece by piece.
  const archives = new Map(
    names.map(name => [
      `/${getAlignerArchivePath(name)}`,
      new OnDemand(
        () => packModel(name),
        () => {},
      ),
    ]),
  )
  routes.get(
    `/${alignerArchiveFolder}/:archive`,
    call => {
      const archive = archives.get(call.req.path)
      if (!archive) throw new Refusal(404, 'There is no such model.')
      return archive.use(bytes =>
        call.body(Readable.toWeb(Readable.from(inPieces(bytes))) as ReadableStream, 200, {
          'Content-Type': 'application/zip',
          'Content-Length': `${bytes.length}`,
        }),
      )
    },
    { access: 'anyone' },
  )
}

async function packModel(name: AlignerModelName): Promise<Uint8Array<ArrayBuffer>> {
  const files = findAcousticModel()
  if (!files) throw new Refusal(503, failures.noAcousticModel)
  const { packAlignerModel } = await import('./models/packAlignerModel')
  return packAlignerModel(name, files)
}

const BYTES_AT_A_TIME = 2 ** 16

function* inPieces(bytes: Uint8Array): Generator<Uint8Array> {
  for (let start = 0; start < bytes.length; start += BYTES_AT_A_TIME) {
    yield bytes.subarray(start, start + BYTES_AT_A_TIME)
  }
}
