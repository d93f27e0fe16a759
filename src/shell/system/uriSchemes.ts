import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { getAppDataFolder } from './folders'
import { replaceFile } from './replaceFile'
import { runProgram } from './runProgram'

/** How the system names and shows a program. */
export interface ProgramIdentity {
  /** The class of its windows: Linux also finds their name, icon and progress by it. */
  id: string
  name: string
  icon?: string
}

/** Makes the command the user's program for addresses of the scheme; false where the system declines. */
export async function registerUriScheme(
  scheme: string,
  { id, name, icon }: ProgramIdentity,
  command: string[],
): Promise<boolean> {
  checkScheme(scheme)
  if (process.platform === 'win32') return registerInWindows(scheme, name, command)
  if (process.platform !== 'linux') return false

  const entry = `${id}.desktop`
  const folder = join(getDataFolder(), 'applications')
  mkdirSync(folder, { recursive: true })
  const lines = [
    '[Desktop Entry]',
    'Type=Application',
    `Name=${name}`,
    `Exec=${command.map(quoteForEntry).join(' ')} %u`,
    ...(icon ? [`Icon=${icon}`] : []),
    `StartupWMClass=${id}`,
    'NoDisplay=true',
    `MimeType=x-scheme-handler/${scheme};`,
  ]
  writeFileSync(join(folder, entry), `${lines.join('\n')}\n`)
  setDefaultProgram(scheme, entry, true)
  return true
}

export async function unregisterUriScheme(scheme: string, { id }: ProgramIdentity) {
  checkScheme(scheme)
  if (process.platform === 'win32') {
    await runProgram('reg.exe', ['delete', `HKCU\\Software\\Classes\\${scheme}`, '/f']).catch(() => {})
  } else if (process.platform === 'linux') {
    setDefaultProgram(scheme, `${id}.desktop`, false)
    rmSync(join(getDataFolder(), 'applications', `${id}.desktop`), { force: true })
  }
}

/** The program that opens addresses of the scheme. */
export async function getApplicationForScheme(scheme: string): Promise<{ path: string; name: string }> {
  checkScheme(scheme)
  const found = process.platform === 'win32' ? await findInWindows(scheme) : await findInLinux(scheme)
  if (!found) throw new Error(`No program is registered for ${scheme} addresses.`)
  return found
}

function checkScheme(scheme: string) {
  if (!/^[a-z][a-z0-9+.-]*$/i.test(scheme)) throw new Error(`"${scheme}" is not a scheme.`)
}

async function registerInWindows(scheme: string, name: string, command: string[]) {
  const key = `HKCU\\Software\\Classes\\${scheme}`
  const text = `${command.map(part => `"${part}"`).join(' ')} "%1"`
  try {
    await runProgram('reg.exe', ['add', key, '/ve', '/d', `URL:${name}`, '/f'])
    await runProgram('reg.exe', ['add', key, '/v', 'URL Protocol', '/d', '', '/f'])
    await runProgram('reg.exe', ['add', `${key}\\shell\\open\\command`, '/ve', '/d', text, '/f'])
    return true
  } catch {
    return false
  }
}

async function findInWindows(scheme: string) {
  const key = `HKCR\\${scheme}\\shell\\open\\command`
  const output = await runProgram('reg.exe', ['query', key, '/ve']).catch(() => '')
  const path = /REG_(?:EXPAND_)?SZ\s+(?:"([^"]+)"|(\S+))/.exec(output)?.slice(1).find(Boolean)
  return path ? { path, name: path.replace(/^.*\\|\.exe$/gi, '') } : undefined
}

async function findInLinux(scheme: string) {
  const query = ['query', 'default', `x-scheme-handler/${scheme}`]
  const entry = (await runProgram('xdg-mime', query).catch(() => '')).trim()
  const shared = (process.env.XDG_DATA_DIRS || '/usr/local/share:/usr/share').split(':')
  const file = [getDataFolder(), ...shared]
    .map(folder => join(folder, 'applications', entry))
    .find(existsSync)
  if (!entry || !file) return undefined
  const text = readFileSync(file, 'utf8')
  const [, quoted, plain] = /^Exec=(?:"((?:[^"\\]|\\.)+)"|(\S+))/m.exec(text) ?? []
  const path = (quoted?.replace(/\\(.)/g, '$1') ?? plain)?.replaceAll('%%', '%')
  return path ? { path, name: /^Name=(.+)$/m.exec(text)?.[1] ?? entry } : undefined
}

const getDataFolder = () => process.env.XDG_DATA_HOME || join(homedir(), '.local', 'share')

/** Percent signs stand for the address in these entries. */
const quoteForEntry = (part: string) => `"${part.replace(/["`$\\]/g, '\\$&').replaceAll('%', '%%')}"`

const section = '[Default Applications]'

function setDefaultProgram(scheme: string, entry: string, isDefault: boolean) {
  const file = join(getAppDataFolder(), 'mimeapps.list')
  const type = `x-scheme-handler/${scheme}=`
  const before = existsSync(file) ? readFileSync(file, 'utf8') : ''
  // Only our own line changes: the file holds all of the user's choices.
  const lines = before.split('\n').filter(line => line !== `${type}${entry}`)
  if (isDefault) {
    if (!lines.includes(section)) lines.unshift(section)
    const start = lines.indexOf(section)
    const others = lines.filter((line, index) => index <= start || !line.startsWith(type))
    lines.splice(0, lines.length, ...others.toSpliced(start + 1, 0, `${type}${entry}`))
  }
  const text = lines.join('\n')
  if (text !== before) replaceFile(file, text, true)
}
