import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { Settings } from '../../renderer/foundation/settings/Settings'
import { installNodeTestShim } from '../../renderer/foundation/testing/nodeTestShim'
import { Signal } from '../../shell/Signal'
import { Installation } from './Installation'
import { createKeys, startUpdateFeed } from './testing/startUpdateFeed'
import { Updates } from './Updates'

const program = (text: string) => ({ 'main/main.js': text })
const packages = (versions: Record<string, string>) => ({ 'packages.json': JSON.stringify(versions) })

async function install() {
  const shim = installNodeTestShim()
  const folder = mkdtempSync(join(tmpdir(), 'installed-'))
  onTestFinished(() => {
    shim.dispose()
    rmSync(folder, { recursive: true })
  })
  const built = join(folder, 'dist')
  mkdirSync(join(built, 'main'), { recursive: true })
  writeFileSync(join(built, 'main/main.js'), 'old')
  mkdirSync(join(folder, 'node_modules/sharp'), { recursive: true })
  writeFileSync(join(folder, 'node_modules/sharp/package.json'), '{ "version": "1.2.3" }')
  const feed = await startUpdateFeed()
  const quitting = new Signal<[number]>()
  const app = { version: '2027.0.2', onQuit: quitting.on, quit: () => quitting.emit(0), relaunch: vi.fn() }
  const told = { onSlowStart: vi.fn(), onSlowEnd: vi.fn(), onNewInstallationNeeded: vi.fn() }
  const updates = new Updates({ feed, app, installation: new Installation(built), ...told })
  return {
    folder,
    feed,
    updates,
    told,
    app,
    readNews: () => shim.messenger.sent.map(([command]) => command).filter(name => name !== 'settingChanged'),
    readProgramAfterQuit() {
      updates.quitAndInstallUpdate(['main.js', '--nvxdev'])
      return readFileSync(join(built, 'main/main.js'), 'utf8')
    },
  }
}

test('an update is downloaded once, however often it is found, and takes the place of the old files', async () => {
  const { folder, feed, updates, app, readNews, readProgramAfterQuit } = await install()
  feed.publish('latest', '2027.0.10', { ...program('new'), ...packages({ sharp: '1.2.3' }) })
  await Promise.all([updates.notifyIfUpdateAvailable(), updates.notifyIfUpdateAvailable()])
  await updates.notifyIfUpdateAvailable()
  expect(feed.requests.filter(path => path.endsWith('.zip'))).toHaveLength(1)
  expect(readNews().slice(0, 2)).toEqual(['updateAvailable', 'updateReady'])
  expect(Settings).toMatchObject({ updateOnQuit: true, updateDownloading: false })
  expect(readProgramAfterQuit()).toBe('new')
  expect(readdirSync(folder)).toEqual(['dist', 'node_modules'])
  expect(app.relaunch).toHaveBeenLastCalledWith(['main.js', '--nvxdev'])
})

test('when the files can’t be exchanged, the old version starts again and is told so', async () => {
  const { folder, feed, updates, app, readProgramAfterQuit } = await install()
  feed.publish('latest', '2028.0.0', program('new'))
  await updates.notifyIfUpdateAvailable()
  const [unpacked] = readdirSync(join(folder, 'dist.update'))
  rmSync(join(folder, 'dist.update', unpacked), { recursive: true })
  expect(readProgramAfterQuit()).toBe('old')
  expect(app.relaunch).toHaveBeenLastCalledWith(['main.js', '--update-failed', '--nvxdev'])
})

test.each([
  ['is no newer', '2027.0.2', program('new'), {}],
  ['is older', '2026.9.9', program('new'), {}],
  ['somebody else has signed', '2028.0.0', program('new'), { key: createKeys().privateKey }],
  ['was made for another channel', '2028.0.0', program('new'), { channel: 'internal' }],
  ['has no signature', '2028.0.0', program('new'), { release: { signature: undefined } }],
  ['is an old one under a new number', '2026.0.0', program('new'), { release: { version: '2028.0.0' } }],
  ['was exchanged on the way', '2028.0.0', program('new'), { contents: program('bad') }],
  ['holds no program', '2028.0.0', { 'notes.txt': '' }, {}],
  ['would write elsewhere', '2028.0.0', { ...program('new'), '../../../dist/main/main.js': 'bad' }, {}],
])('a release that %s is not installed', async (_what, version, contents, forgery) => {
  const { feed, updates, readNews, readProgramAfterQuit } = await install()
  feed.publish('latest', version, contents, forgery)
  await updates.notifyIfUpdateAvailable()
  expect([[], ['updateAvailable', 'hideUpdateWidget']]).toContainEqual(readNews())
  expect(readProgramAfterQuit()).toBe('old')
})

test.each<Record<string, string>>([{ sharp: '1.2.4' }, { sharp: '1.2.3', koffi: '3.0.0' }])(
  'an update that needs %o is downloaded once, and the user told that it takes a new installation',
  async versions => {
    const { feed, updates, told, readNews, readProgramAfterQuit } = await install()
    feed.publish('latest', '2028.0.0', { ...program('new'), ...packages(versions) })
    await updates.notifyIfUpdateAvailable()
    await updates.notifyIfUpdateAvailable()
    expect(feed.requests.filter(path => path.endsWith('.zip'))).toHaveLength(1)
    expect(told.onNewInstallationNeeded.mock.calls).toEqual([['2028.0.0']])
    expect(readNews()).toEqual(['updateAvailable', 'hideUpdateWidget'])
    expect(readProgramAfterQuit()).toBe('old')

    feed.publish('latest', '2028.0.1', { ...program('fit'), ...packages({ sharp: '1.2.3' }) })
    await updates.notifyIfUpdateAvailable()
    expect(readProgramAfterQuit()).toBe('fit')
  },
)

test('a change of the ring ends the download of the other ring, and drops what has come from it', async () => {
  const { feed, updates, readNews, readProgramAfterQuit } = await install()
  feed.publish('latest', '2027.2.0', program('early'))
  feed.publish('delayed', '2027.1.0', program('proven'))
  const goOn = feed.hold()
  const downloading = updates.notifyIfUpdateAvailable()
  await vi.waitFor(() => expect(Settings.updateDownloading).toBe(true))
  updates.switchUpdateChannel('delayed')
  await downloading
  expect(readNews()).not.toContain('updateReady')

  goOn()
  await updates.notifyIfUpdateAvailable()
  updates.switchUpdateChannel('delayed')
  expect(Settings.updateOnQuit).toBe(true)
  updates.switchUpdateChannel('latest')
  expect(readNews().at(-1)).toBe('dismissNotification')
  expect([Settings.updateOnQuit, readProgramAfterQuit()]).toEqual([false, 'old'])
})

test('a download of thirteen minutes is reported as slow', async () => {
  const { feed, updates, told } = await install()
  feed.publish('latest', '2027.2.0', program('new'))
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const start = Date.now()
  await updates.downloadUpdate((await updates.checkForUpdateSafe())!, () =>
    vi.setSystemTime(start + 13 * 60_000),
  )
  expect(told.onSlowEnd).toHaveBeenCalledOnce()
})
