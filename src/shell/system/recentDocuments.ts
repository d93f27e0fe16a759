import { existsSync, readFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { basename, join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { escapeMarkup } from '../escapeMarkup'
import { replaceFile } from './replaceFile'
import { runProgram } from './runProgram'

/** Puts a file into the list that the system offers in its menus and file dialogs. */
export async function addRecentDocument(path: string, application: string) {
  if (process.platform === 'win32') {
    const link = '$env:APPDATA\\Microsoft\\Windows\\Recent\\$env:RECENT_NAME.lnk'
    const script = `$s = (New-Object -ComObject WScript.Shell).CreateShortcut("${link}"); $s.TargetPath = $env:RECENT_PATH; $s.Save()`
    const facts = { RECENT_NAME: basename(path), RECENT_PATH: path }
    await runProgram('powershell.exe', ['-NoProfile', '-NonInteractive', '-Command', script], facts)
  } else if (process.platform === 'linux') {
    const { href } = pathToFileURL(path)
    const others = readBookmarks().filter(bookmark => !bookmark.includes(`href="${escapeMarkup(href)}"`))
    writeBookmarks([...others, createBookmark(href, application)])
  }
}

/** Removes what this application has put there. */
export async function clearRecentDocuments(application: string) {
  if (process.platform !== 'linux' || !existsSync(getFile())) return
  writeBookmarks(
    readBookmarks().filter(bookmark => !bookmark.includes(`application name="${escapeMarkup(application)}"`)),
  )
}

const getFile = () =>
  join(process.env.XDG_DATA_HOME || join(homedir(), '.local', 'share'), 'recently-used.xbel')

function readBookmarks(): string[] {
  const text = existsSync(getFile()) ? readFileSync(getFile(), 'utf8') : ''
  return text.match(/<bookmark href=.*?<\/bookmark>/gs) ?? []
}

function writeBookmarks(bookmarks: string[]) {
  const head = `<?xml version="1.0" encoding="UTF-8"?>
<xbel version="1.0"
      xmlns:bookmark="http://www.freedesktop.org/standards/desktop-bookmarks"
      xmlns:mime="http://www.freedesktop.org/standards/shared-mime-info">`
  replaceFile(getFile(), [head, ...bookmarks.map(text => `  ${text}`), '</xbel>\n'].join('\n'), true)
}

function createBookmark(href: string, application: string) {
  const now = new Date().toISOString()
  return `<bookmark href="${escapeMarkup(href)}" added="${now}" modified="${now}" visited="${now}">
    <info>
      <metadata owner="http://freedesktop.org">
        <mime:mime-type type="application/octet-stream"/>
        <bookmark:applications>
          <bookmark:application name="${escapeMarkup(application)}" exec="xdg-open %u" modified="${now}" count="1"/>
        </bookmark:applications>
      </metadata>
    </info>
  </bookmark>`
}
