import { once } from 'node:events'
import { request as httpRequest, type IncomingMessage } from 'node:http'
import { request as httpsRequest } from 'node:https'
import { type ChatRequest, contentFilter } from '../../protocols/languageModel'
import { ModelFailure } from './ModelFailure'
import type { NamedModel } from './namedModel'
import { getMember, parseJson } from './outsideJson'

const longestAnswerInBytes = 2 ** 24
/** With these the client may try again. */
const passingStatuses = [429, 503] as const

export const createFilterFailure = () =>
  new ModelFailure(400, contentFilter, 'The content filter of the language model has refused the text.')

/** The JSON that the endpoint answers. The signal closes the connection, which is how a model learns to stop. */
export async function postToModel(
  model: NamedModel,
  request: Omit<ChatRequest, 'model'>,
  signal: AbortSignal,
): Promise<unknown> {
  const body = JSON.stringify({ ...request, model: model.name } satisfies ChatRequest)
  const { status, text } = await post(model, body, signal).catch(error => {
    signal.throwIfAborted()
    throw new ModelFailure(502, 'unreachable', `The language model gave no answer (${error.code}).`)
  })
  const answer = parseJson(text)
  if (status === 200) return answer
  if (getMember(answer, 'error', 'code') === contentFilter) throw createFilterFailure()
  const ownStatus = passingStatuses.find(passing => passing === status) ?? 502
  throw new ModelFailure(ownStatus, 'refused', `The language model has answered with status ${status}.`)
}

/** Not by `fetch`: that gives up after five minutes, too early for a model on a laptop, and it follows redirects. */
async function post({ address, key }: NamedModel, body: string, signal: AbortSignal) {
  const headers = { 'content-type': 'application/json', ...(key && { authorization: `Bearer ${key}` }) }
  const send = address.protocol === 'https:' ? httpsRequest : httpRequest
  // A connection that is kept may be closed by the other side just when it is used again.
  const request = send(address, { method: 'POST', headers, signal, agent: false }).end(body)
  // Later ones break off the response too, and one that nobody hears would end the process.
  request.on('error', () => {})
  const [response] = (await once(request, 'response')) as [IncomingMessage]
  const chunks: Buffer[] = []
  let size = 0
  for await (const chunk of response) {
    size += chunk.length
    if (size > longestAnswerInBytes) throw Object.assign(new Error('No end'), { code: 'EMSGSIZE' })
    chunks.push(chunk)
  }
  return { status: response.statusCode, text: Buffer.concat(chunks).toString() }
}
