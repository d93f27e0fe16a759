import { isAbsolute, relative, resolve } from 'node:path'
import { escapeMarkup } from '../../shell/escapeMarkup'
import type { PageRequest, PageResponse } from '../../shell/Shell'

/** Answers the pages' requests with the files of the page folder, and with nothing outside it. */
export function createPageFileServer(pageFolder: string) {
  return ({ path }: Pick<PageRequest, 'path'>): PageResponse => {
    const file = resolve(pageFolder, decode(path).replace(/^\//, ''))
    const inside = relative(pageFolder, file)
    if (inside && !inside.startsWith('..') && !isAbsolute(inside)) {
      return { body: { file }, headers: path.startsWith('/assets/') ? lastingFile : {} }
    }

    const message = `Attempted to access unsafe path: ${path}`
    console.error(message)
    return { status: 400, headers: { 'content-type': 'text/html' }, body: escapeMarkup(message) }
  }
}

/** Their names change with their content. The browser then also keeps its compiled form of a script. */
const lastingFile = { 'cache-control': 'max-age=31536000, immutable' }

function decode(path: string): string {
  try {
    // A zero byte would end the name early for the file system, and the path that was checked isn't opened then.
    return decodeURIComponent(path).replaceAll('\0', '')
  } catch {
    return '/'
  }
}
