import { type InstalledModels, installedModelsPath } from '../../protocols/installedModels'
import type { Service } from '../frame/Service'

/** A cloud has all of its models. Here some may be missing, and the window has to say so. */
export const installedModelsService: Service = routes => {
  routes.get(installedModelsPath, async call => {
    const { describeRecognition } = await import('../recognition/describeRecognition')
    return call.json({ recognition: describeRecognition() } satisfies InstalledModels)
  })
}
