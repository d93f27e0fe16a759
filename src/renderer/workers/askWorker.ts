import { getErrorFromErrorEvent } from '../foundation/tasks/errors'

/** One request at a time. Fails when the worker does; who started the worker ends it. */
export function askWorker<Answer>(worker: Worker, request: unknown): Promise<Answer> {
  return new Promise((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<Answer>) => resolve(data)
    worker.onerror = event => reject(getErrorFromErrorEvent(event))
    worker.postMessage(request)
  })
}
