import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { json } from 'node:stream/consumers'
import { onTestFinished, vi } from 'vitest'
import type { ChatRequest } from '../../../protocols/languageModel'

export type Reply = { status: number; body: unknown } | 'hang'
export type Script = Reply | ((request: ChatRequest) => Reply | Promise<Reply>)

const chooses = (finish_reason: string, message: object): Reply => ({
  status: 200,
  body: { choices: [{ finish_reason, message }] },
})

/** A text is taken as the JSON of the arguments. */
export const calls = (answer: object | string, finishReason = 'tool_calls') =>
  chooses(finishReason, {
    tool_calls: [
      {
        type: 'function',
        function: { arguments: typeof answer === 'string' ? answer : JSON.stringify(answer) },
      },
    ],
  })
export const talks = chooses('stop', { content: 'Sure! What would you like me to do?' })
export const refuses = (status: number, error: object = {}): Reply => ({ status, body: { error } })

interface NumberedText {
  number: number
  text: string
}

/** Answers the translation gateway sentence by sentence; `spoil` may then do to the list what small models do. */
export const translates =
  (translate: (sentence: string, language: string) => string, spoil = (list: NumberedText[]) => list) =>
  ({ messages }: ChatRequest): Reply => {
    const { language, sentences } = JSON.parse(messages.find(({ role }) => role === 'user')!.content)
    const list = sentences.map(({ number, text }: NumberedText) => ({
      number,
      text: translate(text, language),
    }))
    return calls({ translations: spoil(list) })
  }

/** A chat-completion endpoint that says what a test tells it to. */
export class ScriptedModel {
  readonly requests: (ChatRequest & Pick<IncomingMessage, 'url' | 'headers'>)[] = []
  /** Requests that are neither answered nor given up. */
  openCount = 0
  private scripts: Script[] = [refuses(500)]
  private readonly server = createServer((request, response) => this.reply(request, response))

  /** It ends with the test. */
  static async start(): Promise<ScriptedModel> {
    const model = await ScriptedModel.listen()
    onTestFinished(() => model.close())
    return model
  }

  static async listen(): Promise<ScriptedModel> {
    const model = new ScriptedModel()
    await once(model.server.listen(0, '127.0.0.1'), 'listening')
    return model
  }

  /** For services that run in the test's own process. */
  static async startAndName(): Promise<ScriptedModel> {
    const model = await ScriptedModel.start()
    for (const [name, value] of Object.entries(model.variables)) vi.stubEnv(name, value)
    onTestFinished(() => void vi.unstubAllEnvs())
    return model
  }

  /** What a person would write into the environment file. */
  get variables() {
    return {
      VERBOLO_LANGUAGE_MODEL_URL: `http://127.0.0.1:${(this.server.address() as AddressInfo).port}/v1`,
      VERBOLO_LANGUAGE_MODEL: 'scripted',
      VERBOLO_LANGUAGE_MODEL_KEY_FILE: '',
    }
  }

  /** One for each request from now on; the last one goes on answering. */
  answer(...scripts: Script[]): void {
    this.scripts = scripts
  }

  close(): void {
    this.server.close().closeAllConnections()
  }

  private async reply(request: IncomingMessage, response: ServerResponse): Promise<void> {
    // A client that gives up may do so in the middle of its request.
    const body = (await json(request).catch(() => null)) as ChatRequest | null
    if (!body || response.closed) return
    this.requests.push({ ...body, url: request.url, headers: request.headers })
    this.openCount++
    response.on('close', () => this.openCount--)
    const script = this.scripts.length > 1 ? this.scripts.shift()! : this.scripts[0]
    const reply = typeof script === 'function' ? await script(body) : script
    if (reply !== 'hang') response.writeHead(reply.status).end(JSON.stringify(reply.body))
  }
}
