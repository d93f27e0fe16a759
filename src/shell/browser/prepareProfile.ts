import { existsSync, mkdirSync, readFileSync, readlinkSync, rmSync, writeFileSync } from 'node:fs'
import { hostname } from 'node:os'
import { join } from 'node:path'
import { replaceFile } from '../system/replaceFile'

export function prepareProfile(folder: string) {
  removeStrangeLock(folder)
  chooseColors(folder)
  forgetZoom(folder)
  forgetReports(folder)
}

/**
 * A killed browser leaves its lock behind, with the machine's name. When that has changed since, the next browser takes
 * the profile for another machine's and never starts. Two of ours can't meet here: one instance holds the whole folder.
 */
function removeStrangeLock(folder: string) {
  const lock = join(folder, 'SingletonLock')
  try {
    const owner = readlinkSync(lock)
    if (owner.slice(0, owner.lastIndexOf('-')) !== hostname()) rmSync(lock)
  } catch {
    // There is none.
  }
}

/** A window shows the browser's own colour until its page has drawn: it should be as dark as what follows. */
function chooseColors(folder: string) {
  const file = findPreferences(folder)
  if (existsSync(file)) return
  mkdirSync(join(folder, 'Default'), { recursive: true })
  const dark = 2
  const preferences = {
    browser: { theme: { color_scheme: dark } },
    // Not the colours of the desktop.
    extensions: { theme: { system_theme: 0 } },
  }
  writeFileSync(file, JSON.stringify(preferences))
}

/** The browser keeps how far a page was zoomed, and no page can take that back. */
function forgetZoom(folder: string) {
  const file = findPreferences(folder)
  try {
    const preferences = JSON.parse(readFileSync(file, 'utf8'))
    if (!preferences.partition?.per_host_zoom_levels) return
    delete preferences.partition.per_host_zoom_levels
    replaceFile(file, JSON.stringify(preferences), false)
  } catch {
    // What the browser can't read either, it begins anew.
  }
}

/**
 * Nobody reads them. Each start that is over soon leaves 4 MB of measurements, and pages that the browser had ready, but
 * never needed, may crash as they end.
 */
function forgetReports(folder: string) {
  for (const reports of [join(folder, 'BrowserMetrics'), findCrashReports(folder)]) {
    try {
      rmSync(reports, { recursive: true, force: true })
    } catch {
      // The browser of a killed instance may still hold them.
    }
  }
}

export const findCrashReports = (folder: string) => join(folder, 'Crash Reports')

const findPreferences = (folder: string) => join(folder, 'Default', 'Preferences')
