import { execFileSync } from 'node:child_process'

/** Returns what kills the process with all that it has started until now, at once and without warning. */
export function prepareKill(processId: number): () => void {
  if (process.platform === 'win32')
    return () => void execFileSync('taskkill', ['/f', '/t', '/pid', `${processId}`])
  const all = execFileSync('ps', ['-e', '-o', 'pid=,ppid='], { encoding: 'utf8' })
    .trim()
    .split('\n')
    .map(line => line.trim().split(/\s+/).map(Number))
  const family = [processId]
  for (const member of family) family.push(...all.filter(([, parent]) => parent === member).map(([id]) => id))
  return () => {
    for (const member of family) {
      try {
        process.kill(member, 'SIGKILL')
      } catch {
        // It has ended by itself, or with its parent.
      }
    }
  }
}
