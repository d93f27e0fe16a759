import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect } from 'vitest'
import { TestKelvista } from '../../src/renderer/editor/kelvista/testing/TestKelvista'
import type { Desktop } from '../application/Desktop'

/**
 * Registers a program of that version for the video editor's addresses. It is a shell script that notes what it is
 * opened with, and it begins and ends as a Windows program does, which is where versions are read from.
 */
export function installKelvista({ home }: Desktop, major: number, minor: number, patch: number) {
  const [program, inbox] = [join(home, 'kelvista.exe'), join(home, 'kelvista.inbox')]
  const script = `MZ=\nprintf %s "$1" > ${inbox}.partial && mv ${inbox}.partial ${inbox}\nexit\n${'#'.repeat(200)}`
  const version = Uint16Array.of(0x04bd, 0xfeef, 0, 1, minor, major, 0, patch)
  writeFileSync(program, Buffer.concat([Buffer.from(script), Buffer.from(version.buffer)]), { mode: 0o755 })

  const type = 'x-scheme-handler/rorurarezividud'
  const [applications, settings] = [join(home, '.local/share/applications'), join(home, '.config')]
  for (const folder of [applications, settings]) mkdirSync(folder, { recursive: true })
  const entry = `[Desktop Entry]\nType=Application\nName=Kelvista\nExec=${program} %u\nMimeType=${type};\n`
  writeFileSync(join(applications, 'kelvista.desktop'), entry)
  writeFileSync(join(settings, 'mimeapps.list'), `[Default Applications]\n${type}=kelvista.desktop\n`)

  const kelvista = new TestKelvista(home)
  return Object.assign(kelvista, {
    async whenOpened() {
      await expect.poll(() => existsSync(inbox)).toBe(true)
      return kelvista.receive(readFileSync(inbox, 'utf8'))
    },
  })
}
