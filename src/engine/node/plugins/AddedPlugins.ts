import { readFileSync } from 'node:fs'
import { NodeFileAccess } from '../files/NodeFileAccess'

/**
 * The plug-in files that this user has chosen. A plug-in is native code and a project may come from anybody, so no
 * other file is ever loaded.
 */
export class AddedPlugins {
  private readonly file: string | undefined
  private readonly paths: Set<string>

  /** Without a file, nothing is remembered for the next start. */
  constructor(file?: string) {
    this.file = file
    this.paths = new Set(file ? readPaths(file) : [])
  }

  has(path: string): boolean {
    return this.paths.has(path)
  }

  async add(path: string): Promise<void> {
    this.paths.add(path)
    if (this.file) await new NodeFileAccess().replaceFile(this.file, JSON.stringify([...this.paths], null, 2))
  }
}

/** A list that is lost only means that the plug-ins have to be located again. */
function readPaths(file: string): string[] {
  try {
    return [...JSON.parse(readFileSync(file, 'utf8'))]
  } catch {
    return []
  }
}
