import type { ChildProcess } from 'node:child_process'
import { basename } from 'node:path'
import { startProcess } from './programs'
import { type TurnOptions, Turns } from './Turns'

type Reply<Answer> = { answer: Answer } | { error: string }

/**
 * Up to `count` processes that each answer one question at a time (see `answerQuestions`). They start when they are
 * needed. Processes rather than threads: only these can be stopped in the middle of native code, and give all of their
 * memory back.
 */
export class Helpers<Question, Answer> {
  private readonly source: URL
  private readonly turns: Turns
  private readonly running = new Set<ChildProcess>()
  private readonly idle = new Set<ChildProcess>()
  private isDisposed = false

  constructor(source: URL, count = 1) {
    this.source = source
    this.turns = new Turns(count)
  }

  /** The signal kills the process that works on the question. One that has died is replaced for the next. */
  ask(question: Question, options: TurnOptions = {}): Promise<Answer> {
    return this.turns.take(async () => {
      if (this.isDisposed) throw new Error(`${this.name} was stopped.`)
      const [helper = this.start()] = this.idle
      this.idle.delete(helper)
      const reply = await this.exchange(helper, question, options.signal)
      this.idle.add(helper)
      if ('error' in reply) throw new Error(reply.error)
      return reply.answer
    }, options)
  }

  dispose(): void {
    this.isDisposed = true
    for (const helper of this.running) helper.kill('SIGKILL')
  }

  private get name() {
    return basename(this.source.pathname, '.ts')
  }

  private start(): ChildProcess {
    const helper = startProcess(this.source, { stdio: ['ignore', 'ignore', 'inherit', 'ipc'] })
    const forget = () => {
      this.running.delete(helper)
      this.idle.delete(helper)
    }
    this.running.add(helper)
    return helper.on('exit', forget).on('error', forget)
  }

  private async exchange(helper: ChildProcess, question: Question, signal: AbortSignal | undefined) {
    const { promise, resolve, reject } = Promise.withResolvers<Reply<Answer>>()
    const reportEnd = (code: number | null, cause: string | null) =>
      reject(new Error(`${this.name} has ended unexpectedly (${cause ?? code}).`))
    const stop = () => {
      helper.kill('SIGKILL')
      reject(signal!.reason)
    }
    helper.on('message', resolve).on('exit', reportEnd).on('error', reject)
    signal?.addEventListener('abort', stop)
    try {
      helper.send({ question })
      return await promise
    } finally {
      helper.off('message', resolve).off('exit', reportEnd).off('error', reject)
      signal?.removeEventListener('abort', stop)
    }
  }
}

/** The helper's side. It lives as long as its line to the process that asks, which also breaks when that is killed. */
export function answerQuestions<Question, Answer>(answer: (question: Question) => Answer | Promise<Answer>) {
  const send = (reply: Reply<Answer>) => process.send!(reply, () => {})
  process.on('disconnect', () => process.exit())
  process.on('message', async ({ question }: { question: Question }) => {
    try {
      send({ answer: await answer(question) })
    } catch (error) {
      send({ error: error instanceof Error ? error.message : String(error) })
    }
  })
}
