import type { KVBProjectRegistry } from '../Fenra'
import type { FileAccess } from '../media/FileAccess'
import { JsonValue } from '../project/file/JsonValue'
import { isSamePath } from '../project/sources/mediaPaths'

interface Move {
  readonly id: number
  readonly from: string
  readonly to: string
}

const LOOK_INTERVAL = 500

/**
 * The file in which the video editor notes what became of sessions, oldest first:
 *
 *     { "moves": [{ "id": 1, "from": "<session map or project file>", "to": "<new session map>" }, …] }
 *
 * Ids grow. An empty `to` says that the session has ended.
 */
export class MoveRegistry implements KVBProjectRegistry {
  private readonly path: string
  private readonly files: FileAccess
  private callback: (() => void) | null = null
  private timer: ReturnType<typeof setTimeout> | undefined
  private lastText: string | null = null

  constructor(path: string, files: FileAccess) {
    this.path = path
    this.files = files
  }

  /** A session that has moved twice is found at its last place. */
  findLocation(key: string): [id: number, location: string] {
    let found: Move | undefined
    for (const move of this.read()) {
      if (isSamePath(move.from, key) || (found?.to && isSamePath(move.from, found.to))) found = move
    }
    return found ? [found.id, found.to] : [-1, '']
  }

  /** The earlier moves of that session go too. Those of other sessions stay. */
  removeOldIds(id: number): void {
    const moves = this.read()
    const handled = moves.filter(move => move.id === id)
    for (const move of moves.toReversed()) {
      const leadsThere = ({ id, from }: Move) =>
        move.id < id && (isSamePath(move.to, from) || isSamePath(move.from, from))
      if (handled.some(leadsThere)) handled.push(move)
    }
    if (handled.length === 0) return
    this.files.writeTextNow(
      this.path,
      JSON.stringify({ moves: moves.filter(move => !handled.includes(move)) }),
    )
  }

  setCallback(callback: () => void): void {
    const isLooking = this.callback !== null
    this.callback = callback
    if (isLooking) return
    try {
      this.lastText = this.files.readTextNow(this.path)
    } catch {}
    this.lookLater()
  }

  dispose(): void {
    this.callback = null
    clearTimeout(this.timer)
  }

  /** The system's own watching needs the folder to exist, and misses changes in a home folder on a network. */
  private lookLater(): void {
    this.timer = setTimeout(async () => {
      const text = await this.files.readText(this.path).catch(() => this.lastText)
      if (!this.callback) return
      this.lookLater()
      if (text === this.lastText) return
      this.lastText = text
      this.callback()
    }, LOOK_INTERVAL)
  }

  private read(): Move[] {
    const text = this.files.readTextNow(this.path)?.trim()
    if (!text) return []
    return new JsonValue(JSON.parse(text), 'registry')
      .at('moves')
      .items()
      .map(move => ({ id: move.at('id').time(), from: move.at('from').text(), to: move.at('to').text() }))
  }
}
