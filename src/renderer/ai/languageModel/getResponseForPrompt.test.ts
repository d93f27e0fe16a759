/*
 * Checks how getResponseForPrompt turns the gateway's answers into JSON text or a typed error. The
 * global fetch is replaced, so the real request building, retrying and classifying run without a
 * network. A table covers single outcomes, and a separate test covers recovery after a broken
 * connection.
 */
import { expect, test, vi } from 'vitest'
import { CustomAzureTokenCredential } from './CustomAzureTokenCredential'
import { getResponseForPrompt } from './getResponseForPrompt'

const prompt = {
  systemPrompt: 'Write',
  userPrompt: 'Cats',
  functionDefinition: { name: 'write', parameters: {} },
}
/**
 * The base address ends in a slash while the expected one has no doubled slash, so the table also
 * checks that the slash is trimmed.
 */
const params = {
  modelName: 'small',
  apiVersion: '1',
  productName: 'Verbolo',
  baseUrl: 'https://gateway.example/',
}
const credential = new CustomAzureTokenCredential({ token: 'token', expirationInSeconds: 1 })

/**
 * The default arguments are spread over several lines on purpose: the expected '{"a":1}' shows
 * that they are parsed and written anew.
 */
const choice = (finish_reason: string, text = '{\n  "a": 1\n}') => ({
  finish_reason,
  message: { tool_calls: [{ type: 'function', function: { arguments: text } }] },
})
const answers = (...choices: object[]) => Response.json({ choices })

// The gateway on this computer never answers most of these, but another deployment's may.
test.each([
  ['{"a":1}', answers(choice('tool_calls'))],
  ['Stopped', answers(choice('stop'))],
  ['ContentFiltered', answers(choice('tool_calls'), choice('content_filter'))],
  ['BadResponse', answers(choice('tool_calls', '{"a":'))],
  ['BadResponse', Response.json({})],
  ['UnknownError', answers({ finish_reason: 'length', message: {} })],
  ['UnknownError', new Response('Bad gateway', { status: 502 })],
  ['UnknownError', new TypeError('Failed to fetch')],
  ['UnhandledError', new DOMException('', 'AbortError')],
])('answer %# gives %s', async (outcome, answer) => {
  // A row holds either a response to resolve with or an error to reject with. The mock repeats it
  // for every call, so a broken connection stays broken through any retry.
  const fetch = vi
    .spyOn(globalThis, 'fetch')
    .mockImplementation(() => (answer instanceof Response ? Promise.resolve(answer) : Promise.reject(answer)))
  const cancelSignal = new AbortController().signal
  const result = await getResponseForPrompt(prompt, { ...params, cancelSignal }, credential)
  // One column serves both outcomes: the JSON text on success, the error's type otherwise.
  expect(result.isOk() ? result.value : result.error.type).toBe(outcome)
  expect(fetch.mock.lastCall).toMatchObject([
    'https://gateway.example/openai/deployments/small/chat/completions?api-version=1',
    { headers: { Authorization: 'Bearer token', NvxProductName: 'Verbolo' } },
  ])
})

// The first call fails as fetch does without a connection and the second succeeds, so the result
// is ok only if the request is repeated.
test('a gateway that has died is asked again', async () => {
  vi.spyOn(globalThis, 'fetch')
    .mockRejectedValueOnce(new TypeError('Failed to fetch'))
    .mockResolvedValueOnce(answers(choice('tool_calls')))
  const cancelSignal = new AbortController().signal
  const result = await getResponseForPrompt(prompt, { ...params, cancelSignal }, credential)
  expect(result._unsafeUnwrap()).toBe('{"a":1}')
})
