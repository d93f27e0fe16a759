import { mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { findBrowser } from './findBrowser'

test.runIf(process.platform === 'linux')('a snap is passed over, and a script that calls one', () => {
  const folder = mkdtempSync(join(tmpdir(), 'find-browser-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const write = (name: string, command: string) =>
    writeFileSync(join(folder, name), `#!/bin/sh\nexec ${command} "$@"\n`, { mode: 0o755 })
  write('snap', '/usr/lib/snapd/snapd')
  symlinkSync('snap', join(folder, 'chromium'))
  write('chromium-browser', '/snap/bin/chromium')
  vi.stubEnv('PATH', folder)
  expect(findBrowser).toThrow('No Chromium')
  write('google-chrome', '/opt/google/chrome/chrome')
  expect(findBrowser()).toBe(join(folder, 'google-chrome'))
})
