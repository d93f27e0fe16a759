import { existsAndHasAccess } from '../../../foundation/system/files'
import { UserCanceledError } from '../../../foundation/tasks/errors'
import type { VerboloProject } from '../../../model/project/VerboloProject'
import { reportSyncProgress } from '../syncing'

const DISK_CHECK_INTERVAL = 1000

/** The video editor may move a session at any time. A sync must then stop, or it would make the old folder anew. */
export class LocationWatch {
  private readonly project: VerboloProject
  private readonly location: readonly string[]
  private readonly stopper = new AbortController()
  private lastDiskCheck = -Infinity
  private isCheckingDisk = false

  constructor(project: VerboloProject) {
    this.project = project
    this.location = this.readLocation()
  }

  /** Cancelled when `reportProgress` has noticed a change. */
  get token(): AbortSignal {
    return this.stopper.signal
  }

  readonly reportProgress = (percent: number): void => {
    if (this.isElsewhere) this.stopper.abort(UserCanceledError)
    if (this.token.aborted) return
    reportSyncProgress(percent)
    if (this.isCheckingDisk || Date.now() - this.lastDiskCheck < DISK_CHECK_INTERVAL) return
    this.lastDiskCheck = Date.now()
    this.isCheckingDisk = true
    void this.didChange().then(didChange => {
      this.isCheckingDisk = false
      if (didChange) this.stopper.abort(UserCanceledError)
    })
  }

  /** Also when the project's files have gone from the disk. Never fails. */
  async didChange(): Promise<boolean> {
    const [file, folder] = this.location
    const isThere = (await existsAndHasAccess(file)) && (await existsAndHasAccess(folder))
    return !isThere || this.isElsewhere
  }

  async throwIfChanged(): Promise<void> {
    if (!(await this.didChange())) return
    throw new Error(`The project’s location changed or is gone: ${this.location} => ${this.readLocation()}`)
  }

  private get isElsewhere(): boolean {
    return this.readLocation().some((path, index) => path !== this.location[index])
  }

  private readLocation(): string[] {
    const { fileOnDisk, storageDirectory, metadata } = this.project
    return [fileOnDisk ?? '', storageDirectory ?? '', metadata.getKVBSessionMapPath()]
  }
}
