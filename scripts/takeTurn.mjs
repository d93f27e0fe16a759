// An impatient second start would remove what the first one has just installed or built. So it waits. This also runs on
// a Node that can't read the application's sources, so it has to tell by itself whether a process has ended.
import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { uptime } from 'node:os'
import { dirname, join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'

const root = dirname(dirname(fileURLToPath(import.meta.url)))
/** Holds the number of the process whose turn it is. */
const turn = join(root, '.cache', 'turn')

export async function takeTurn(work) {
  while (!tryToTake()) await setTimeout(200)
  try {
    return await work()
  } finally {
    rmSync(turn, { force: true })
  }
}

function tryToTake() {
  try {
    mkdirSync(dirname(turn), { recursive: true })
    writeFileSync(turn, String(process.pid), { flag: 'wx' })
    return true
  } catch (error) {
    if (error.code !== 'EEXIST') return true
    if (isLeftBehind()) rmSync(turn, { force: true })
    return false
  }
}

function isLeftBehind() {
  try {
    // After a power cut, another process may have the number.
    if (statSync(turn).mtimeMs < Date.now() - uptime() * 1000) return true
    process.kill(Number(readFileSync(turn, 'utf8')), 0)
    return false
  } catch (error) {
    return error.code === 'ESRCH'
  }
}
