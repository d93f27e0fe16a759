import type { KVBProjectRegistry } from '../../../engine/Fenra'
import { getResolvedPathForId } from '../../export/kelvista/sessions/sessionMap'
import {
  findWhatLiesAt,
  getOutputProjectFilePath,
  getSafeVerboloProjectPathForSessionMapEntry,
} from '../../export/kelvista/sessions/sessionProjects'
import { sendCommand } from '../../foundation/commands/commandBus'
import {
  dirname,
  existsAndHasAccess,
  getSize,
  isInside,
  join,
  lastModified,
  readFile,
  relative,
} from '../../foundation/system/files'
import { Turns } from '../../foundation/tasks/Turns'
import type { VerboloProject } from '../../model/project/VerboloProject'
import type { Lifecycle } from '../files/Lifecycle'
import type { Saving } from '../files/Saving'

type Transition = { registryId: number } & (
  | { kind: 'terminate' | 'already-at-destination' }
  | { kind: 'relocate'; sessionID: string; newSessionMapPath: string }
)

export interface RelocationHost {
  readonly project: VerboloProject
  readonly saving: Pick<Saving, 'saveProject'>
  readonly lifecycle: Pick<Lifecycle, 'openProject'>
}

/**
 * From now on, whichever project is open follows its session, one change after the other. Gives what has to be called
 * for each linked project that opens: its session may have moved before.
 */
export function initRegistryCallback(registry: KVBProjectRegistry, editor: RelocationHost): () => void {
  const changes = new Turns()
  /** Who opens a project whose session has ended wants to see it, now and after the next change. */
  let knownEnd = -1
  const follow = async (isOpening: boolean) => {
    const transition = checkProjectLocationMove(registry, editor.project)
    if (isOpening && transition?.kind === 'terminate') knownEnd = transition.registryId
    if (!transition || transition.registryId === knownEnd) return
    await handleRegistryChange(registry, editor, transition, isOpening)
  }
  const followInTurn = (isOpening: boolean) => {
    changes
      .take(() => follow(isOpening))
      .catch(error => console.error('The project can’t follow its session', error))
  }
  registry.setCallback(() => followInTurn(false))
  return () => followInTurn(true)
}

/** Throws when the project can't follow, and the registry's entry stays then. */
async function handleRegistryChange(
  registry: KVBProjectRegistry,
  editor: RelocationHost,
  transition: Transition,
  isOpening: boolean,
): Promise<void> {
  await updateVerboloSources(editor, transition, isOpening)
  registry.removeOldIds(transition.registryId)
}

function checkProjectLocationMove(
  registry: KVBProjectRegistry,
  { fileOnDisk, metadata }: VerboloProject,
): Transition | null {
  const sessionID = metadata.getMeta('kvbKelvistaSessionId')
  const key = metadata.getKVBSessionMapPath() || (sessionID && fileOnDisk)
  if (!fileOnDisk || !key) return null
  const [registryId, newSessionMapPath] = registry.findLocation(key)
  if (registryId < 0) return null
  if (newSessionMapPath === '') return { kind: 'terminate', registryId }
  if (isInside(dirname(newSessionMapPath), fileOnDisk)) return { kind: 'already-at-destination', registryId }
  if (!sessionID) throw new Error(`Cannot relocate Verbolo project without a KVB session ID: ${fileOnDisk}`)
  return { kind: 'relocate', registryId, sessionID, newSessionMapPath }
}

async function updateVerboloSources(editor: RelocationHost, transition: Transition, isOpening: boolean) {
  // As the user's own quit does, this asks about unsaved edits.
  if (transition.kind === 'terminate') sendCommand('quit')
  if (transition.kind !== 'relocate') return
  const { sessionID, newSessionMapPath } = transition
  await relocateToMappedLocalSession(editor, sessionID, newSessionMapPath, isOpening)
}

async function relocateToMappedLocalSession(
  editor: RelocationHost,
  sessionId: string,
  sessionMap: string,
  isOpening: boolean,
) {
  const { project } = editor
  const { fileOnDisk: oldFile, name } = project
  if (!oldFile || !name)
    throw new Error('Cannot relocate Verbolo project without a project file path or project name')
  const [oldFolder, newFolder] = [dirname(oldFile), await findNewFolder(sessionId, sessionMap, name)]
  const newFile = getOutputProjectFilePath(newFolder)
  // The project may have been edited at its new place since. The one at the old place would undo that.
  if (isOpening && !project.isDirty() && (await isLaterVersion(newFile, oldFile))) {
    if (!(await editor.lifecycle.openProject(newFile))) throw new Error(`Could not open ${newFile}`)
    return applyProjectRelocation(editor, newFolder, sessionMap, new Map())
  }
  const arrived = await findArrivedMedia(project, oldFolder, newFolder)
  if (editor.project !== project || project.fileOnDisk !== oldFile) {
    throw new Error('Verbolo project changed while resolving its new session path')
  }
  await applyProjectRelocation(editor, newFolder, sessionMap, arrived)
}

const isLaterVersion = async (file: string, other: string) =>
  (await lastModified(file)) > (await lastModified(other)) &&
  (await readFile(file)) !== (await readFile(other))

async function applyProjectRelocation(
  { project, saving }: RelocationHost,
  newFolder: string,
  sessionMap: string,
  arrived: ReadonlyMap<string, string>,
) {
  for (const [oldPath, newPath] of arrived) project.audioModel.updateSourcePath(oldPath, newPath)
  project.setOutputDirectory(newFolder)
  // Only now: it is stored relative to the project's folder.
  project.metadata.setMetaValue('kvbSessionMapPath', sessionMap)
  project.updateTimeStamp(false)
  const written = await saving.saveProject('none')
  if (written.isErr()) throw written.error.innerError ?? new Error(written.error.message)
}

async function findNewFolder(sessionId: string, sessionMap: string, name: string): Promise<string> {
  const entry = await getResolvedPathForId(sessionId, sessionMap)
  if (!entry) throw new Error(`Cannot find the mapped Verbolo project for KVB session ${sessionId}`)
  if (!(await existsAndHasAccess(entry)))
    throw new Error(`Resolved session map entry is not accessible: ${entry}`)
  const file = await getSafeVerboloProjectPathForSessionMapEntry(entry, sessionId, name)
  if (!file) throw new Error(`Cannot determine new project file path for session ${sessionId}`)
  const isValid =
    file === getOutputProjectFilePath(dirname(file)) &&
    isInside(dirname(sessionMap), file) &&
    (await findWhatLiesAt(file, sessionId)) !== 'something else'
  if (!isValid) throw new Error(`Invalid Verbolo project relocation target: ${file}`)
  return dirname(file)
}

/**
 * The old and new paths of the media in the project's folder. What was recorded after the video editor took its copy
 * is only in the old folder, and a copy may be cut short: such media keep their paths, and the save brings them along.
 */
async function findArrivedMedia(project: VerboloProject, oldFolder: string, newFolder: string) {
  const arrived = new Map<string, string>()
  for (const source of project.audioModel.getSources().filter(source => isInside(oldFolder, source))) {
    const moved = join(newFolder, relative(oldFolder, source))
    const isGone = !(await existsAndHasAccess(source))
    if (isGone || (await getSize(moved)) === (await getSize(source))) arrived.set(source, moved)
  }
  return arrived
}
