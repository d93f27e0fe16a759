import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import type { Desktop } from './Desktop'

/** With these variables, addresses and files that the application hands to other programs are only noted. */
export function catchOpenings({ home }: Desktop) {
  const folder = join(home, 'bin')
  const list = join(folder, 'opened')
  mkdirSync(folder)
  writeFileSync(list, '')
  writeFileSync(join(folder, 'xdg-open'), `#!/bin/sh\nprintf '%s\\n' "$1" >>'${list}'\n`, { mode: 0o755 })
  return {
    variables: { PATH: folder + delimiter + process.env.PATH },
    readOpened: () => readFileSync(list, 'utf8').split('\n').slice(0, -1),
  }
}
