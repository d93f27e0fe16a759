import { spawn } from 'node:child_process'
import { setTimeout } from 'node:timers/promises'
import type { Preventable, ShellApp, ShellLog, ShellOptions, WindowOptions } from '../Shell'
import { Signal } from '../Signal'
import { InstanceLock, type SecondStart } from './InstanceLock'

/** What the application's life needs from the other parts of the shell. */
interface ApplicationParts {
  options: Pick<ShellOptions, 'name' | 'version' | 'isPackaged'>
  userDataFolder: string
  canShowWindows: boolean
  log: ShellLog
  start(firstWindow?: WindowOptions): Promise<void>
  /** Asks every window to close; false when one stays open. */
  closeWindows(): Promise<boolean>
  /** Writes and closes what must survive the process. */
  close(): Promise<void>
}

const describeStart = (data: unknown): SecondStart => ({
  args: process.argv,
  workingFolder: process.cwd(),
  data,
})

/** From the start to the last moment of the process. */
export class Application implements ShellApp {
  readonly name: string
  readonly version: string
  readonly isPackaged: boolean
  readonly canShowWindows: boolean
  private readonly parts: ApplicationParts
  private readonly lock: InstanceLock
  private isQuitting = false
  private isExiting = false
  /** All windows are closed, and a listener still has something to do. */
  private isHeldBack = false
  private nextStart: string[] | undefined
  private readonly quitOnSignal = () => this.quit()
  private readonly secondInstance = new Signal<[string[], string, unknown]>()
  private readonly windowAllClosed = new Signal()
  private readonly willQuit = new Signal<[Preventable]>()
  private readonly quitting = new Signal<[number]>()
  onSecondInstance = this.secondInstance.on
  onWindowAllClosed = this.windowAllClosed.on
  onWillQuit = this.willQuit.on
  onQuit = this.quitting.on
  /** No system that the shell runs on sends these to a program like this one. */
  onActivate = new Signal().on
  onOpenFile = new Signal<[string]>().on
  onOpenUrl = new Signal<[string]>().on

  constructor(parts: ApplicationParts) {
    this.parts = parts
    const { name, version, isPackaged } = parts.options
    this.name = name
    this.version = version
    this.isPackaged = isPackaged
    this.canShowWindows = parts.canShowWindows
    this.lock = new InstanceLock(parts.userDataFolder, start => this.takeStart(start), parts.canShowWindows)
  }

  get otherInstanceShowsWindows() {
    return this.lock.receiverShowsWindows
  }

  async requestSingleInstanceLock(data?: unknown) {
    const isOnly = await this.lock.request(describeStart(data))
    if (isOnly) this.quitAtNextSignal()
    return isOnly
  }

  /**
   * A closed terminal or Ctrl+C is a wish to quit, and the pages may hold unsaved work. As they may also hang, a second
   * Ctrl+C ends at once, unless the user has answered something meanwhile, such as "Cancel".
   */
  quitAtNextSignal() {
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
      process.removeListener(signal, this.quitOnSignal)
      // One closed terminal sends several: its shell passes on what the system has sent already.
      if (signal === 'SIGHUP') process.on(signal, this.quitOnSignal)
      else process.once(signal, this.quitOnSignal)
    }
  }

  handOverToRunningInstance(data: unknown) {
    return this.lock.handOver(describeStart(data))
  }

  whenOtherInstanceEnds() {
    return this.lock.whenOtherEnds()
  }

  whenReady(firstWindow?: WindowOptions) {
    return this.parts.start(firstWindow)
  }

  quit() {
    void this.tryToQuit()
  }

  exit(code = 0) {
    if (this.isExiting) return
    this.isExiting = true
    // The rest of the caller's turn still runs.
    setImmediate(() => void this.end(code))
  }

  relaunch(args = process.argv.slice(1)) {
    this.nextStart = args
  }

  /** The last window has gone. */
  handleWindowsClosed() {
    if (this.isQuitting || this.isExiting) return
    if (this.windowAllClosed.isHeard) this.windowAllClosed.emit()
    else this.quit()
  }

  /** False while this process is still loading or already ending: the start then comes again. */
  private takeStart({ args, workingFolder, data }: SecondStart): boolean {
    if (this.isHeldBack) this.exit()
    if (this.isExiting || !this.secondInstance.isHeard) return false
    this.secondInstance.emit(args, workingFolder, data)
    return true
  }

  private async tryToQuit() {
    if (this.isQuitting || this.isExiting) return
    this.isQuitting = true
    const isClosed = await this.parts.closeWindows()
    const mayQuit = isClosed && Signal.ask(this.willQuit)
    this.isQuitting = false
    this.isHeldBack = isClosed && !mayQuit
    if (mayQuit) this.exit()
  }

  private async end(code: number) {
    try {
      this.quitting.emit(code)
    } catch (error) {
      // A process that stayed would keep every later start from its place.
      this.parts.log.error('Something was not tidied up at the end.', error)
    }
    await this.parts.close()
    this.lock.release()
    if (this.nextStart) {
      spawn(process.execPath, [...process.execArgv, ...this.nextStart], {
        detached: true,
        stdio: 'ignore',
      }).unref()
    }
    if (!(await filesAnswer())) process.kill(process.pid, 'SIGKILL')
    process.exit(code)
  }
}

const longestWaitForFiles = 10_000

/** An exit waits for all that was asked of files, which a network drive that has gone never answers. */
async function filesAnswer(): Promise<boolean> {
  for (const end = Date.now() + longestWaitForFiles; Date.now() < end; await setTimeout(20)) {
    if (!process.getActiveResourcesInfo().some(name => name.startsWith('FSReq'))) return true
  }
  return false
}
