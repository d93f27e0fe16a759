import {
  type DownloadNews,
  type FetchableModel,
  fetchableModels,
  getModelDownloadPath,
  type InstalledModels,
  installedModelsPath,
} from '../../protocols/installedModels'
import { Refusal } from '../frame/Refusal'
import type { Service } from '../frame/Service'
import { sendRecords } from '../frame/sendRecords'
import { ModelDownloads } from './ModelDownloads'
import { modelSources } from './modelSources'

/** A cloud has all of its models. Here some may be missing: the window has to say so, and can have them fetched. */
export const modelsService: Service = (routes, context) => {
  const downloads = new ModelDownloads()
  context.onEnd(() => downloads.dispose())

  routes.get(installedModelsPath, async call => {
    // Every window asks this, but only once it is there: no start has to wait for the disk.
    void import('./downloadFolder')
      .then(({ clearUnfinishedDownloads }) => clearUnfinishedDownloads())
      .catch(error => console.warn('Unable to remove unfinished downloads', error))
    const { describeRecognition } = await import('../recognition/describeRecognition')
    return call.json({
      recognition: describeRecognition(call.req.query('language')),
      missing: fetchableModels.filter(model => modelSources[model].isMissing()),
    } satisfies InstalledModels)
  })

  routes.post(getModelDownloadPath(':model'), call => {
    const model = call.req.param('model') as FetchableModel
    if (!fetchableModels.includes(model)) throw new Refusal(404, 'There is no such model.')
    return sendRecords<DownloadNews>(call, async send => {
      for await (const news of downloads.follow(model)) await send(news)
    })
  })
}
