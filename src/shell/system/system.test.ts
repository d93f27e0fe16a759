import { chmodSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { getDefaultMicrophone } from './defaultMicrophone'
import { getFileVersion } from './fileVersion'
import { getSystemFolder } from './folders'
import { getFreeDiskSpace } from './freeDiskSpace'
import { openExternal } from './openers'
import { addRecentDocument, clearRecentDocuments } from './recentDocuments'
import { getApplicationForScheme, registerUriScheme, unregisterUriScheme } from './uriSchemes'

const identity = { id: 'testprogram', name: 'Test' }
let home: string
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'home-'))
  vi.stubEnv('HOME', home)
  vi.stubEnv('XDG_CONFIG_HOME', join(home, 'config'))
  vi.stubEnv('XDG_DATA_HOME', join(home, 'data'))
})
afterEach(() => {
  vi.unstubAllEnvs()
  rmSync(home, { recursive: true })
})

describe.runIf(process.platform === 'linux')('on Linux', () => {
  test('a program is found for the scheme that it registered, and other choices stay', async () => {
    mkdirSync(join(home, 'config'))
    const list = join(home, 'config', 'mimeapps.list')
    writeFileSync(list, '[Added Associations]\na=b\n\n[Default Applications]\ntext/plain=editor.desktop\n')
    const program = join(home, 'with "space" 100%')
    writeFileSync(program, '')
    expect(await registerUriScheme('testscheme', identity, [program, 'main.js'])).toBe(true)
    expect(await getApplicationForScheme('testscheme')).toEqual({ path: program, name: 'Test' })
    expect(readFileSync(list, 'utf8')).toContain('text/plain=editor.desktop')
    await unregisterUriScheme('testscheme', identity)
    await expect(getApplicationForScheme('testscheme')).rejects.toThrow('No program is registered')
    await expect(registerUriScheme('no scheme', identity, [])).rejects.toThrow('not a scheme')
  })

  test('a disk that tells no size is not taken for a full one', async () => {
    await expect(getFreeDiskSpace('/proc')).rejects.toThrow('does not tell')
    expect((await getFreeDiskSpace(home)).size).toBeGreaterThan(0)
  })

  test('recent documents are listed once, and only ours are cleared', async () => {
    const file = join(home, 'data', 'recently-used.xbel')
    await addRecentDocument('/talks/Ünder & over.txt', 'Other')
    await addRecentDocument('/talks/a.txt', 'Test')
    await addRecentDocument('/talks/a.txt', 'Test')
    expect(readFileSync(file, 'utf8').match(/<bookmark href/g)).toHaveLength(2)
    await clearRecentDocuments('Test')
    expect(readFileSync(file, 'utf8')).toContain('%C3%9Cnder%20&#38;%20over.txt')
    expect(readFileSync(file, 'utf8')).not.toContain('a.txt')
  })

  test('temporary files go where the user wants them, and otherwise not into the memory', () => {
    vi.stubEnv('TMPDIR', home)
    expect(getSystemFolder('temp', '')).toBe(home)
    for (const name of ['TMPDIR', 'TMP', 'TEMP']) vi.stubEnv(name, undefined)
    expect(getSystemFolder('temp', '')).toBe('/var/tmp')
  })

  test('an address reaches the opener in one piece, and its failure the caller', async () => {
    const opener = join(home, 'xdg-open')
    writeFileSync(opener, `#!/bin/sh\nprintf '%s|' "$@" >> "${home}/opened"\n[ "$1" != http://fails/ ]`)
    chmodSync(opener, 0o755)
    vi.stubEnv('PATH', `${home}:${process.env.PATH}`)
    await openExternal('https://example.com/?a=1&b=$(touch x); c')
    expect(readFileSync(join(home, 'opened'), 'utf8')).toBe('https://example.com/?a=1&b=$(touch%20x);%20c|')
    await expect(openExternal('http://fails/')).rejects.toThrow('failed')
    await expect(openExternal('--help')).rejects.toThrow()
  })

  test('the microphone that the sound server prefers is known by its name', async () => {
    const sources = ['usb.monitor', 'Monitor of USB', 'usb', 'USB: Voice', 'webcam', 'Webcam']
    const list = sources.map((text, index) =>
      index % 2 ? `\tDescription: ${text}` : `Source\n\tName: ${text}`,
    )
    const server = join(home, 'pactl')
    writeFileSync(server, `#!/bin/sh\n[ $1 = list ] && echo '${list.join('\n')}' || echo usb`)
    chmodSync(server, 0o755)
    vi.stubEnv('PATH', `${home}:${process.env.PATH}`)
    expect(await getDefaultMicrophone()).toBe('USB: Voice')
  })
})

test('a program file tells its version', async () => {
  const content = Buffer.alloc(200)
  content.write('MZ')
  content.writeUInt32LE(0xfeef04bd, 100)
  content.set([2, 0, 27, 0, 41000 & 255, 41000 >> 8, 1, 0], 108)
  const file = join(home, 'program.exe')
  writeFileSync(file, content)
  expect(await getFileVersion(file)).toBe('27.2.1.41000')
  writeFileSync(file, 'no program')
  expect(await getFileVersion(file)).toBeUndefined()
  expect(await getFileVersion(join(home, 'missing'))).toBeUndefined()
})
