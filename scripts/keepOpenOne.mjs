// An open Verbolo loads parts of itself only when they are first needed. `npm start` only shows its window, so nothing
// may be installed or built then. This also runs on a Node that can't read the application's sources.
import { createHmac, randomBytes } from 'node:crypto'
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { connect } from 'node:net'
import { homedir } from 'node:os'
import { join, resolve } from 'node:path'
import { setTimeout } from 'node:timers/promises'

/** Without them, nothing here could show the window. npm writes the second one last. */
const needed = ['dist/main/main.js', 'node_modules/.package-lock.json']
/** For one that is still starting, or already ending. */
const longestWait = 10_000

/** True when this start will only show a window that is open, which then says that there is something new. */
export async function keepsOpenOne() {
  if (!/^(pre)?start$/.test(process.env.npm_lifecycle_event ?? '')) return false
  if (!needed.every(file => existsSync(new URL(`../${file}`, import.meta.url)))) return false
  for (const end = Date.now() + longestWait; Date.now() < end; await setTimeout(50)) {
    const record = readRecord()
    const answer = record && (await tell(record))
    if (answer !== 'ending') return answer === 'taken'
  }
  // It hangs, and may hold unsaved work.
  return true
}

/** See `instanceRecord.ts`. */
function readRecord() {
  const { VERBOLO_USER_DATA, INIT_CWD = '' } = process.env
  const folder = VERBOLO_USER_DATA
    ? resolve(INIT_CWD, VERBOLO_USER_DATA)
    : join(getAppDataFolder(), 'verboloapp')
  try {
    const [name] = readdirSync(join(folder, 'instance'))
    return JSON.parse(readFileSync(join(folder, 'instance', name), 'utf8'))
  } catch {
    return undefined
  }
}

/** As in `src/shell/system/folders.ts`. */
function getAppDataFolder() {
  if (process.platform === 'win32') return process.env.APPDATA ?? join(homedir(), 'AppData', 'Roaming')
  if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support')
  return process.env.XDG_CONFIG_HOME || join(homedir(), '.config')
}

/** Speaks as a second start does (see `InstanceLock.ts`). Undefined where no Verbolo listens any more. */
function tell({ address, secret }) {
  const question = randomBytes(32).toString('hex')
  const proof = createHmac('sha256', String(secret)).update(question).digest('hex')
  const start = { args: [], workingFolder: process.cwd(), data: { isOutdated: true } }
  return new Promise(resolve => {
    const socket = connect(address)
    const send = message => socket.write(`${JSON.stringify(message)}\n`)
    const finish = answer => {
      socket.destroy()
      resolve(answer)
    }
    socket.setEncoding('utf8')
    socket.setTimeout(longestWait, () => finish('ending'))
    socket.once('connect', () => send({ question }))
    socket.once('data', text => {
      if (text !== proof) return finish()
      socket.once('data', finish)
      send({ secret, start })
    })
    socket.once('end', () => finish('ending'))
    socket.on('error', ({ code }) => finish(/ENOENT|ECONNREFUSED/.test(code) ? undefined : 'ending'))
  })
}
