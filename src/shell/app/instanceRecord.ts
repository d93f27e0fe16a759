import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmdirSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'

/**
 * How to reach the running instance: the one file in the folder "instance" of its data. Starts at the same moment
 * agree on one of them, because a folder can't be renamed onto one that holds a file. And since no name is used twice,
 * whoever clears away the record of a killed instance can't hit that of its successor.
 */
export interface InstanceRecord {
  name: string
  address: string
  secret: string
  /** False where the instance was started without a display. */
  canShowWindows: boolean
}

const getPlace = (dataFolder: string) => join(dataFolder, 'instance')

/** A record that can't be read comes with an address that leads nowhere. */
export function readRecord(dataFolder: string): InstanceRecord | undefined {
  const place = getPlace(dataFolder)
  const [name] = attempt(() => readdirSync(place)) ?? []
  if (!name) return undefined
  const {
    address = '',
    secret = '',
    canShowWindows = true,
  } = attempt(() => JSON.parse(readFileSync(join(place, name), 'utf8'))) ?? {}
  return { name, address: String(address), secret: String(secret), canShowWindows }
}

/** Where the folder takes no files, each start has to stand alone. */
export function publishRecord(dataFolder: string, { name, ...facts }: InstanceRecord) {
  const place = getPlace(dataFolder)
  let beside: string | undefined
  try {
    // All that the application keeps lies here.
    mkdirSync(dataFolder, { recursive: true, mode: 0o700 })
    beside = mkdtempSync(`${place}-`)
    writeFileSync(join(beside, name), JSON.stringify(facts), { mode: 0o600 })
    // Windows doesn't even rename onto an empty one.
    attempt(() => rmdirSync(place))
    renameSync(beside, place)
    return 'published'
  } catch (error) {
    if (beside) rmSync(beside, { recursive: true, force: true })
    const { code } = error as NodeJS.ErrnoException
    return code === 'ENOTEMPTY' || code === 'EEXIST' || readRecord(dataFolder) ? 'occupied' : 'unwritable'
  }
}

/** False when it is still there. */
export function removeRecord(dataFolder: string, { name }: InstanceRecord): boolean {
  attempt(() => rmSync(join(getPlace(dataFolder), name), { recursive: true }))
  return readRecord(dataFolder)?.name !== name
}

function attempt<Result>(action: () => Result): Result | undefined {
  try {
    return action()
  } catch {
    return undefined
  }
}
