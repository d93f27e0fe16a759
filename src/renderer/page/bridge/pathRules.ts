import type { PathRules } from '../../foundation/system/nodeShim'

/** The operating system's path rules, worked out in the page: asking the main process costs milliseconds a call. */
export function createPathRules(isWindows: boolean, workingFolder: string): PathRules {
  const separator = isWindows ? '\\' : '/'
  const separators = isWindows ? /[\\/]+/ : /\/+/
  const trailingSeparators = isWindows ? /[\\/]+$/ : /\/+$/

  /** Splits off what stands before the first folder: "/", "C:\", "\\server\share\" or nothing. */
  function splitRoot(path: string): { root: string; rest: string } {
    const pattern = isWindows ? /^(?:[\\/]{2}[^\\/]+[\\/]+[^\\/]+(?:[\\/]+|$)|[a-z]:[\\/]*|[\\/]+)/i : /^\/+/
    const root = pattern.exec(path)?.[0] ?? ''
    return { root, rest: path.slice(root.length) }
  }

  function normalizeRoot(root: string): string {
    if (!isWindows) return root && '/'
    const share = /^[\\/]{2}([^\\/]+)[\\/]+([^\\/]+)/.exec(root)
    if (share) return `\\\\${share[1]}\\${share[2]}\\`
    return root.replace(separators, '\\')
  }

  const isAbsolute = (path: string) => (isWindows ? /^([a-z]:)?[\\/]/i : /^\//).test(path)

  function normalize(path: string): string {
    const { root, rest } = splitRoot(path)
    const folders: string[] = []
    for (const folder of rest.split(separators)) {
      if (folder === '..' && folders.length && folders.at(-1) !== '..') folders.pop()
      else if (folder === '..' && isAbsolute(root)) continue
      else if (folder && folder !== '.') folders.push(folder)
    }
    const end = folders.length && trailingSeparators.test(rest) ? separator : ''
    const normal = normalizeRoot(root) + folders.join(separator) + end
    if (normal && (folders.length || isAbsolute(root))) return normal
    return `${normal}.${trailingSeparators.test(rest) ? separator : ''}`
  }

  function join(...parts: string[]): string {
    const present = parts.filter(part => part)
    // Two separators from two parts aren't the start of a network path.
    if (isWindows && /^[\\/]+$/.test(present[0] ?? '')) present[0] = '\\'
    const joined = present.join(separator)
    return normalize(isWindows && present[0] === '\\' ? joined.replace(/^[\\/]+/, '\\') : joined)
  }

  function resolve(...parts: string[]): string {
    let path = ''
    for (const part of [workingFolder, ...parts]) {
      if (!part) continue
      // "\folder" stays on the drive or network share that came before it.
      const drive =
        isWindows && /^[\\/](?![\\/])/.test(part)
          ? (/^(?:[a-z]:|[\\/]{2}[^\\/]+[\\/]+[^\\/]+)/i.exec(path)?.[0] ?? '')
          : ''
      path =
        isAbsolute(part) || !path ? drive + part : path.replace(trailingSeparators, '') + separator + part
    }
    const { root } = splitRoot(path)
    const normal = normalize(path)
    return normal.length > normalizeRoot(root).length ? normal.replace(trailingSeparators, '') : normal
  }

  function relative(from: string, to: string): string {
    const start = resolve(from)
    const target = resolve(to)
    const same = (a: string, b: string) => (isWindows ? a.toLowerCase() === b.toLowerCase() : a === b)
    const [startRoot, targetRoot] = [splitRoot(start), splitRoot(target)]
    if (!same(startRoot.root, targetRoot.root)) return target
    const startFolders = startRoot.rest.split(separators).filter(Boolean)
    const targetFolders = targetRoot.rest.split(separators).filter(Boolean)
    let shared = 0
    while (shared < startFolders.length && same(startFolders[shared]!, targetFolders[shared] ?? '')) shared++
    return [...startFolders.slice(shared).map(() => '..'), ...targetFolders.slice(shared)].join(separator)
  }

  function parse(path: string) {
    const { root, rest } = splitRoot(path)
    const trimmed = rest.replace(trailingSeparators, '')
    const base = trimmed.split(separators).at(-1) ?? ''
    const folder = trimmed.slice(0, trimmed.length - base.length)
    const dot = base.lastIndexOf('.')
    const hasExtension = dot > 0 && base !== '..'
    return {
      root,
      dir: root + folder.replace(isWindows ? /[\\/]$/ : /\/$/, ''),
      base,
      ext: hasExtension ? base.slice(dot) : '',
      name: hasExtension ? base.slice(0, dot) : base,
    }
  }

  return {
    basename(path, extension) {
      const { base } = parse(path)
      return extension && base !== extension && base.endsWith(extension)
        ? base.slice(0, -extension.length)
        : base
    },
    dirname(path) {
      const { root, dir } = parse(path)
      return (dir.length > root.length ? dir.replace(trailingSeparators, '') : dir) || '.'
    },
    extname: path => parse(path).ext,
    isAbsolute,
    join,
    normalize,
    parse,
    relative,
    resolve,
  }
}
