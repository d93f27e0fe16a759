import { coarsestFileTime } from '../../../foundation/constants'
import { Settings } from '../../../foundation/settings/Settings'
import { getFacts } from '../../../foundation/system/files'
import { longestWay, mayBeOfOthers } from './mediaOfOthers'

const isRecent = (time: number) => time >= Date.now() - longestWay

/**
 * Not every program that keeps folders in step leaves a sign there. But a project file that isn't as it was saved here
 * last has come from somewhere else. In milliseconds since 1970; 0 when nobody is known to have sent one.
 */
export async function whenOthersSaved(projectFile: string): Promise<number> {
  const saved = Settings.projectSaves[projectFile]
  if (!saved) return (await mayBeOfOthers(projectFile, true)) ? Date.now() : 0
  const found = await getFacts(projectFile)
  // It was moved away or deleted, maybe by its user.
  if (!found) return saved.othersTime
  // What is sent keeps its time from there. We ourselves give files only later times, so that the newest is opened.
  const isSent = found.mtimeMs < found.birthtimeMs - coarsestFileTime
  return isSent || found.size !== saved.size ? Date.now() : saved.othersTime
}

export const haveOthersSaved = async (projectFile: string): Promise<boolean> =>
  isRecent(await whenOthersSaved(projectFile))

/** A save takes the place of what was sent, so it also keeps when that was. */
export function noteSave({ path, size }: { path: string; size: number }, othersTime: number): void {
  const saves = Object.entries(Settings.projectSaves).filter(([, { time }]) => isRecent(time))
  Settings.projectSaves = {
    ...Object.fromEntries(saves),
    [path]: { time: Date.now(), size, othersTime },
  }
}
