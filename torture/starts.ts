import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { copyFileSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Report } from '../bench/measuring'

const ROUNDS = Number(process.env.ROUNDS ?? 10)
const AT_ONCE = 40

/** Fails where another one is at its work. */
const program = `
  import { mkdirSync, rmdirSync } from 'node:fs'
  import { setImmediate } from 'node:timers/promises'
  import { takeTurn } from './takeTurn.mjs'
  await takeTurn(async () => {
    if (process.argv[2] === 'halt') {
      console.log('working')
      process.kill(process.pid, 'SIGSTOP')
    }
    mkdirSync('work')
    await setImmediate()
    rmdirSync('work')
  })`

/**
 * Halts a start while it installs or builds. That leaves its turn behind as a kill does, but its number in use, as in the
 * next container. Of many that wait, each has to get its turn, one at a time.
 */
export async function run(report: Report): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'torture-'))
  const scripts = join(folder, 'scripts')
  mkdirSync(scripts)
  copyFileSync('scripts/takeTurn.mjs', join(scripts, 'takeTurn.mjs'))
  writeFileSync(join(scripts, 'start.mjs'), program)
  const start = (...args: string[]) =>
    spawn(process.execPath, ['scripts/start.mjs', ...args], {
      cwd: folder,
      stdio: ['ignore', 'pipe', 'inherit'],
    })

  for (let round = 0; round < ROUNDS; round++) {
    const halted = start('halt')
    await once(halted.stdout, 'data')
    const codes = await Promise.all(
      Array.from({ length: AT_ONCE }, async () => (await once(start(), 'exit'))[0]),
    )
    halted.kill('SIGKILL')
    if (codes.some(code => code !== 0))
      throw new Error(`Round ${round}: two had the turn at once, in ${folder}`)
  }
  rmSync(folder, { recursive: true })
  report('halted', `${ROUNDS} times`)
}
