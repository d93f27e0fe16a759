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
import { clearUnfinishedDownloads } from './downloadFolder'
import { ModelDownloads } from './ModelDownloads'
import { modelSources } from './modelSources'

/** A cloud has all of its models. Here some may be missing: the window has to say so, and can have them fetched. */
export const modelsService: Service = (routes, context) => {
  const downloads = new ModelDownloads()
  context.onEnd(() => downloads.dispose())
  clearUnfinishedDownloads()

  routes.get(installedModelsPath, async call => {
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
