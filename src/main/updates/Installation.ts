import { renameSync, rmSync } from 'node:fs'
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { dirname, join, resolve, sep } from 'node:path'
import { promisify } from 'node:util'

const mainProgram = 'main/main.js'
/** The versions of the packages that the application loads from `node_modules`, which stays as it was installed. */
const packageList = 'packages.json'

export class OtherPackagesNeeded extends Error {}

/** The built application on disk, and the update that waits beside it to take its place. */
export class Installation {
  private readonly builtFolder: string
  /** On the same disk, so that the exchange is two renamings. */
  private readonly workFolder: string
  private waiting: { version: string; folder: string } | undefined

  constructor(builtFolder: string) {
    this.builtFolder = builtFolder
    this.workFolder = `${builtFolder}.update`
  }

  get waitingVersion(): string | undefined {
    return this.waiting?.version
  }

  /**
   * Unpacks an update. It takes the place of one that waits, and of what earlier runs left. Fails with
   * `OtherPackagesNeeded` for one that wouldn't run here.
   */
  async prepare(version: string, archive: Uint8Array, token: AbortSignal): Promise<void> {
    const { unzip } = await import('fflate')
    const files = await promisify<Uint8Array, Record<string, Uint8Array>>(unzip)(archive)
    if (!files[mainProgram]) throw new Error(`The update lacks ${mainProgram}`)
    // Older builds come without a list.
    if (files[packageList]) await this.checkPackages(JSON.parse(Buffer.from(files[packageList]).toString()))
    token.throwIfAborted()
    this.forget()
    await rm(this.workFolder, { recursive: true, force: true, maxRetries: 5 })
    await mkdir(this.workFolder, { recursive: true })
    // Only its owner may enter a temporary folder, so the application stands in one of its own inside.
    const folder = join(await mkdtemp(join(this.workFolder, 'new-')), 'built')
    for (const [name, content] of Object.entries(files)) {
      if (name.endsWith('/')) continue
      const file = resolve(folder, name)
      if (!file.startsWith(folder + sep))
        throw new Error(`The update would write outside its folder: ${name}`)
      await mkdir(dirname(file), { recursive: true })
      await writeFile(file, content, { flush: true })
      token.throwIfAborted()
    }
    this.waiting = { version, folder }
  }

  private async checkPackages(needed: Record<string, string>): Promise<void> {
    for (const [name, version] of Object.entries(needed)) {
      const file = join(dirname(this.builtFolder), 'node_modules', name, 'package.json')
      const installed = await readFile(file, 'utf8').then(
        text => JSON.parse(text).version,
        () => 'none',
      )
      if (installed !== version)
        throw new OtherPackagesNeeded(`The update needs ${name} ${version}, and here is ${installed}`)
    }
  }

  forget(): void {
    this.waiting = undefined
  }

  /** For the last moment of the process, which can load nothing afterwards. When it fails, the old version stays. */
  install(): void {
    if (!this.waiting) throw new Error('No update has been downloaded')
    const old = join(this.workFolder, 'old')
    renameSync(this.builtFolder, old)
    try {
      renameSync(this.waiting.folder, this.builtFolder)
    } catch (error) {
      renameSync(old, this.builtFolder)
      throw error
    }
    this.forget()
    try {
      rmSync(this.workFolder, { recursive: true })
    } catch (error) {
      console.warn('The old version stays on disk until the next update', error)
    }
  }
}
