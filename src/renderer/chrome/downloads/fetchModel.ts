import {
  type DownloadNews,
  type FetchableModel,
  getModelDownloadPath,
} from '../../../protocols/installedModels'
import { ResponseError } from '../../foundation/cloud/http'
import { http_service_default } from '../../foundation/cloud/httpService'
import { readJsonLines } from '../../foundation/cloud/readJsonLines'
import { askAgainWhenBroken } from '../../foundation/cloud/retriedRequests'
import { Settings } from '../../foundation/settings/Settings'
import { strings } from '../../resources/strings'
import { updateProgress } from '../../stores/progressRequests'
import { resetProgressState, setUpdateWidgetState } from '../../stores/useUiOptionsStore'

const progressType = 'inputDialog'

/** There is one progress display, which belongs to the download that was asked for last. */
let shownModel: FetchableModel | undefined

/** Has the services get the model. Fails with a reason that a person understands. */
export async function fetchModel(model: FetchableModel): Promise<void> {
  shownModel = model
  setUpdateWidgetState({ show: true, updateType: model, isButton: true })
  try {
    const address = new URL(getModelDownloadPath(model), Settings.deployment.deepgramUrl).href
    await askAgainWhenBroken(async () => {
      const response = await http_service_default.postWithNvxAuthTokenStream(address, '{}')
      if (!response.ok) throw new ResponseError(address, response.status)
      await followDownload(readJsonLines(response), progress => {
        if (shownModel === model) updateProgress({ progressType, ...progress })
      })
    })
  } finally {
    if (shownModel === model) {
      shownModel = undefined
      setUpdateWidgetState({ show: false })
      resetProgressState(progressType)
    }
  }
}

async function followDownload(
  allNews: AsyncIterable<DownloadNews>,
  show: (progress: { value: number; estimatedFinish?: number }) => void,
) {
  const start = Date.now()
  for await (const news of allNews) {
    if ('isComplete' in news) return
    if ('failure' in news) throw new Error(news.failure)
    const share = news.total && news.bytes / news.total
    // A full bar would close the dialog, but the model is still to be tried.
    show({
      value: Math.min(99, 100 * share),
      ...(share > 0 && { estimatedFinish: start + (Date.now() - start) / share }),
    })
  }
  throw new Error(strings.modelDownloads.brokenOff)
}
