import { type SpawnOptions, spawn } from 'node:child_process'
import type { EventEmitter } from 'node:events'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { constants, tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { getMainThreadShell } from '../../renderer/foundation/system/nodeShim'
import { checkRoom } from './checkRoom'

export type CliHostDependencies = typeof cliHostDependencies

const getApp = () => getMainThreadShell()!.app

/** All that the client knows of processes, files and time. */
export const cliHostDependencies = {
  /** False when none runs. */
  forwardToRunningInstance: (commandLineArguments: readonly string[]) =>
    getApp().handOverToRunningInstance({ commandLineArguments }),
  whenInstanceEnds: () => getApp().whenOtherInstanceEnds(),
  spawn: (program: string, args: string[], options: SpawnOptions): EventEmitter & { unref(): void } =>
    spawn(program, args, options),

  getDataFolder: () => getMainThreadShell()!.system.getPath('userData'),
  makePrivateFolder,
  checkRoom,
  removeFolder,
  readResponse(path: string): string | null {
    try {
      return readFileSync(path, 'utf8')
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null
      throw error
    }
  },
  writeTextFile: (path: string, text: string) => writeFileSync(path, text),
  writeOutput: (stream: 'stdout' | 'stderr', text: string) => void process[stream].write(`${text}\n`),

  cwd: () => process.cwd(),
  environment: process.env,
  execPath: process.execPath,
  now: () => Date.now(),
  sleep: (milliseconds: number): Promise<void> => setTimeout(milliseconds),
}

/** Only this user can enter it: others could read a transcript in the response, or forge one. */
function makePrivateFolder(): string {
  checkRoom(tmpdir())
  const folder = mkdtempSync(join(tmpdir(), 'verbolo-cli-'))
  // That also takes back a line which still waits for its turn. The handler stays, or a second signal, as `timeout` and
  // the command `verbolo` each send one, would end this process before the folder has gone.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
    process.on(signal, () => {
      removeFolder(folder)
      process.exit(128 + constants.signals[signal])
    })
  }
  return folder
}

function removeFolder(path: string): void {
  rmSync(path, { recursive: true, force: true, maxRetries: 3 })
}
