import { mkdirSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { hasSymbolicLinks } from '../../../../engine/testing/machine'
import { Settings } from '../../../foundation/settings/Settings'
import { silenceDrive } from '../../../foundation/testing/silenceDrive'
import { openWorkspace } from '../testing/openWorkspace'
import { getBackupProjectSources, getCurrentProjectSources, getPayloadFiles } from './projectSources'

beforeEach(() => void vi.spyOn(console, 'warn').mockReturnValue())

function openFolder() {
  const workspace = openWorkspace()
  onTestFinished(() => workspace.dispose())
  const folder = join(workspace.projects, 'Talk')
  const write = (path: string, content: unknown) => {
    const file = join(workspace.projects, path)
    mkdirSync(join(file, '..'), { recursive: true })
    writeFileSync(file, typeof content === 'string' ? content : JSON.stringify(content))
    return file
  }
  return { folder, write }
}

const naming = (...sources: unknown[]) => ({ sourceBin: sources.map(src => ({ src })) })

test.runIf(hasSymbolicLinks)('names the media of all project files and backups', async () => {
  const { folder, write } = openFolder()
  expect((await getBackupProjectSources(folder))._unsafeUnwrap()).toEqual([])
  write('Talk/Talk.verbolo', naming('Project Data/a.wav', 7, '', '/elsewhere/b.wav'))
  write('Talk/Old name.VERBOLO', naming('Project Data/c.wav'))
  symlinkSync(write('Linked.verbolo', naming('Project Data/linked.wav')), join(folder, 'Linked.verbolo'))
  write('Talk/Project Data/take (unfinished).wav', '')
  write('Talk/Project Data/other.wav', '')
  // Somebody keeps the backups on another disk.
  mkdirSync(join(folder, '..', 'Disk'))
  symlinkSync(join(folder, '..', 'Disk'), join(folder, 'Backup'))
  write('Talk/Backup/1.verbolo', naming('Project Data/d.wav'))
  write('Talk/Backup/1editList.json', 'no project')
  write('Talk/Versions/May.verbolo', naming('Project Data/g.wav'))
  write('Backup/Saturday/1.verbolo', naming(join(folder, 'Project Data', 'e.wav')))
  write('Talk/Backup/Sunday/1.verbolo', naming(join(folder, 'Project Data', 'f.wav')))

  const [current, backups] = [await getCurrentProjectSources(folder), await getBackupProjectSources(folder)]
  const inData = (name: string) => join(folder, 'Project Data', name)
  expect(current._unsafeUnwrap().sort()).toEqual([
    '/elsewhere/b.wav',
    ...['a.wav', 'c.wav', 'linked.wav', 'take (unfinished).wav'].map(inData),
  ])
  expect(backups._unsafeUnwrap()).toEqual(['d.wav', 'g.wav', 'e.wav', 'f.wav'].map(inData))
})

test.each(['Talk/Talk.verbolo', 'Talk/Talk.verbolo.error', 'Talk/Backup/2.verbolo'])(
  'fails when %s can’t be read: nobody knows what it needs',
  async file => {
    const { folder, write } = openFolder()
    write(file, '{"sourceBin":[')
    const sources = file.includes('Backup') ? getBackupProjectSources : getCurrentProjectSources
    expect((await sources(folder)).isErr()).toBe(true)
  },
)

test('fails when the drive of another project doesn’t answer, which is asked once', async () => {
  const { folder, write } = openFolder()
  const network = join(folder, '..', '..', 'network')
  Settings.recentProjects = ['one', 'other'].map(drive => join(network, drive, 'Show', 'Show.verbolo'))
  write('Talk/Backup/1.verbolo', naming('Project Data/a.wav'))
  const { asked, comeBack } = silenceDrive(network)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  onTestFinished(() => {
    comeBack()
    vi.useRealTimers()
    vi.restoreAllMocks()
    Settings.recentProjects = []
  })
  const sources = getBackupProjectSources(folder)
  await vi.waitFor(() => expect(asked).toHaveLength(1))
  await vi.advanceTimersByTimeAsync(5000)
  expect((await sources).isErr()).toBe(true)
  expect(asked).toHaveLength(1)
})

test('finds the edited sound of the video editor', async () => {
  const { write } = openFolder()
  expect(await getPayloadFiles()).toEqual([])
  expect(await getPayloadFiles(write('1.json', { verboloEditedWavPath: '/a.wav' }))).toEqual(['/a.wav'])
  expect(await getPayloadFiles(write('2.json', { verboloEditedWavPath: '' }))).toEqual([])
  expect(await getPayloadFiles(write('3.json', '{'))).toEqual([])
})
