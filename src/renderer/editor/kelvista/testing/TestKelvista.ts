import { cpSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { basename, dirname, join, resolve } from 'node:path'

export const readJson = (file: string) => JSON.parse(readFileSync(file, 'utf8'))

export function writeJson(file: string, content: unknown): void {
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, JSON.stringify(content))
}

/** The video editor's side of things. It knows only addresses and files, and shares no code with the application. */
export class TestKelvista {
  readonly globalSessionMap: string
  readonly registry: string
  private readonly home: string
  private lastMove = 0

  constructor(home: string) {
    this.home = home
    this.globalSessionMap = join(home, 'AppData/local/Norvane/Kelvista Studio/sessionMap.json')
    this.registry = join(home, 'AppData/local/Norvane/Kelvista/kelvistaVerboloSync.registry')
  }

  /** The query, or the payload that it names. Throws when a file is missing that it was told of. */
  receive(address: string): { protocol: string; order: Record<string, string> } {
    const { protocol, host, pathname, searchParams } = new URL(address)
    if (protocol !== 'rorurarezividud:' || pathname !== '/norvaneAudioImport' || address.includes('+')) {
      throw new Error(`Not an address of mine: ${address}`)
    }
    const order =
      host === 'v1' ? Object.fromEntries(searchParams) : readJson(searchParams.get('protocolDataPath')!)
    for (const [key, file] of Object.entries<string>(order)) {
      const isHanded = /^(file|media|transcript|verbolo\w+)Path$/.test(key)
      if (isHanded && file !== '' && !existsSync(file)) throw new Error(`${key} is missing: ${file}`)
    }
    return { protocol: host, order }
  }

  /** The synced sound of a session, and the edit list that came with it. */
  readSession(sessionId: string, sessionMap = this.globalSessionMap) {
    const folder = dirname(resolve(dirname(sessionMap), readJson(sessionMap)[sessionId]))
    const payload = readJson(join(folder, 'payload.json'))
    const sound = resolve(folder, payload.mediaPath ?? payload.verboloEditedWavPath)
    return { payload, sound, editList: readJson(join(folder, 'editList.json')) }
  }

  /** Cuts the original as the session's edit list says. Gives the share of its samples that the synced sound hasn't. */
  compareCuts(originalSound: string, sessionId: string, sessionMap?: string): number {
    const { sound, editList } = this.readSession(sessionId, sessionMap)
    const [original, synced] = [readSamples(originalSound), readSamples(sound)]
    const toIndex = (time: number) => Math.round((time * 48_000) / editList.editRate) * 2
    const cut = (editList.segments as { duration: number; from: number }[]).flatMap(({ duration, from }) => [
      ...original.subarray(toIndex(from), toIndex(from + duration)),
    ])
    if (cut.length !== synced.length) return 1
    return cut.filter((sample, index) => Math.abs(sample - synced[index]) > 100).length / cut.length
  }

  /** Makes a folder for the session, with a map of its own, which it gives. */
  openSession(sessionId: string, place: string): string {
    const sessionMap = join(this.home, place, 'sessionMap.json')
    writeJson(sessionMap, { [sessionId]: 'Session' })
    mkdirSync(join(this.home, place, 'Session'), { recursive: true })
    return sessionMap
  }

  /** Copies a project into a new session folder, and gives that session's map. */
  copyProject(sessionId: string, projectFile: string, place: string): string {
    const folder = dirname(projectFile)
    cpSync(folder, join(this.home, place, 'Session', basename(folder)), { recursive: true })
    return this.openSession(sessionId, place)
  }

  /** An empty `to` ends the session. */
  reportMove(from: string, to: string): void {
    const moves = existsSync(this.registry) ? readJson(this.registry).moves : []
    writeJson(this.registry, { moves: [...moves, { id: ++this.lastMove, from, to }] })
  }

  /** The address by which it sends media. */
  send(payload: object): string {
    const file = join(this.home, `${crypto.randomUUID()}.json`)
    writeJson(file, payload)
    return `zeredazadoziro://v2/norvaneAudioImport?protocolDataPath=${encodeURIComponent(file)}`
  }
}

/** Of a WAV file with 16 bits; both channels in turns. */
function readSamples(file: string): Int16Array {
  const bytes = readFileSync(file)
  const data = bytes.indexOf('data') + 8
  return new Int16Array(Uint8Array.from(bytes.subarray(data, data + bytes.readUInt32LE(data - 4))).buffer)
}
