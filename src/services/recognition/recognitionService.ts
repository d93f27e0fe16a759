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
  routes.get(
    `/${alignerArchiveFolder}/:archive`,
    async call => {
      const names = Object.keys(alignerModelLanguages) as AlignerModelName[]
      const name = names.find(name => `/${getAlignerArchivePath(name)}` === call.req.path)
      if (!name) throw new Refusal(404, 'There is no such model.')
      const files = findAcousticModel()
      if (!files) throw new Refusal(503, failures.noAcousticModel)
      const { packAlignerModel } = await import('./models/packAlignerModel')
      const archive = await packAlignerModel(name, files)
      return call.body(archive, 200, {
        'Content-Type': 'application/zip',
        'Content-Length': `${archive.length}`,
      })
    },
    { access: 'anyone' },
  )
}
