/*
 * Runs the installer against a web server on this machine and a folder of the test's own. Each
 * test chooses how the server answers, then looks at the requests, the commands sent to the page
 * and the files on the disk. The paths and commands are read anew at each call, so they show the
 * state at that moment.
 */
import { once } from 'node:events'
import { readdirSync } from 'node:fs'
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { zipSync } from 'fflate'
import { expect, onTestFinished, test, vi } from 'vitest'
import { getAlignerFileNames } from '../../protocols/alignerModels'
import { Settings } from '../../renderer/foundation/settings/Settings'
import { installNodeTestShim } from '../../renderer/foundation/testing/nodeTestShim'
import { AlignerInstaller } from './AlignerInstaller'

const model = 'english_mfa-v2.2.1'
const names = getAlignerFileNames(model)
/**
 * Each file holds its own name as content, which is enough because only the files' presence is
 * checked.
 */
const archiveOf = (entries: readonly string[]) =>
  zipSync(Object.fromEntries(entries.map(name => [name, Buffer.from(name)])))

async function openInstaller(answer: (response: ServerResponse) => void) {
  const shim = installNodeTestShim({ process: 'main' })
  const requests: unknown[] = []
  const server = createServer((request, response) => {
    requests.push(request.url)
    answer(response)
  })
  // Port 0 lets the system choose a free port, which is known only once the server listens.
  await once(server.listen(0, '127.0.0.1'), 'listening')
  onTestFinished(() => {
    server.close().closeAllConnections()
    shim.dispose()
  })
  Settings.cdnUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const emit = vi.spyOn(shim.messenger.mainMessages, 'emit')
  // Searches the whole test folder and not just the model's, so that strays and leftovers are
  // found too.
  const getFiles = () =>
    readdirSync(shim.folder, { recursive: true, withFileTypes: true }).filter(entry => entry.isFile())
  return {
    installer: new AlignerInstaller(),
    requests,
    modelFolder: join(shim.folder, 'userData', 'Aligner', 'models', model),
    getPaths: () => getFiles().map(file => join(file.parentPath, file.name)),
    // Progress updates are left out, since their number depends on how long the download takes.
    getCommands: () =>
      emit.mock.calls.map(([command]) => command).filter(name => /Aligner|Widget|fail/.test(name)),
  }
}

// Unpacked without care, the extra entry would land two levels up, in `userData/Aligner`, where
// `getPaths` would see it. The third request comes after the download and finds the files, so it
// shows no widget and only reports the end.
test('two requests make one download, of which nothing lands outside the folder', async () => {
  const archive = archiveOf([...names, '../../outside.txt'])
  const { installer, requests, modelFolder, getPaths, getCommands } = await openInstaller(r => r.end(archive))
  await Promise.all(['en-US', 'en-GB'].map(code => installer.installAlignerForLanguage(code)))
  await installer.installAlignerForLanguage('en-AU')

  expect(requests).toEqual([`/nvxaligner/${model}.zip`])
  expect(getPaths().sort()).toEqual(names.map(name => join(modelFolder, name)).sort())
  expect(getCommands()).toEqual([
    'showUpdateWidget',
    'hideUpdateWidget',
    ...Array(3).fill('finishInstallingAligner'),
  ])
})

// These fail at different points: the status, the unpacking, the completeness of the files, and
// the connection in the middle of the body.
test.each<[string, (response: ServerResponse) => void]>([
  ['a refusal', response => response.writeHead(503).end()],
  ['no archive', response => response.end('<html>')],
  ['seven of the eight files', response => response.end(archiveOf(names.slice(0, 7)))],
  ['half an answer', response => response.write('PK', () => response.destroy())],
])('%s fails the progress and leaves nothing behind', async (_name, answer) => {
  const { installer, getPaths, getCommands } = await openInstaller(answer)
  await installer.installAlignerForLanguage('en-US')

  // The failure has to come before the hiding, and the end is reported all the same.
  expect(getCommands()).toEqual([
    'showUpdateWidget',
    'failProgress',
    'hideUpdateWidget',
    'finishInstallingAligner',
  ])
  expect(getPaths()).toEqual([])
  expect(await installer.isAlignerReadyForLanguage('en-US')).toBe(false)
})

// The aligner would run for the first language but finds no model, which is a failure. For the
// second it doesn't run at all, so the page hears nothing.
test.each([
  ['es-ES', ['failedInstallingAligner']],
  ['it-IT', []],
])('%s has no model to install', async (code, commands) => {
  const { installer, getCommands } = await openInstaller(response => response.end())
  await installer.installAlignerForLanguage(code)
  expect(getCommands()).toEqual(commands)
})
