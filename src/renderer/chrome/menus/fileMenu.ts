/*
 * Builds the File menu, with submenus for recent projects and for exports. Whether the project is
 * linked is read from a command state, and recent projects come from `Settings`, both at the time
 * of the call. The menu therefore has to be built again after a project is opened, linked or
 * unlinked.
 */
import { isCommandEnabled } from '../../foundation/commands/commandStates'
import { dottedExtension, fileExtensions } from '../../foundation/constants'
import { Settings } from '../../foundation/settings/Settings'
import { basename } from '../../foundation/system/files'
import { strings } from '../../resources/strings'
import {
  isAnyCommandEnabled,
  type MenuItemTemplate,
  makeCommandMenuItemTemplate,
  makeMainMenuItem,
  makeSeparator,
} from './menuItems'

export function createFileMenu(id: string): MenuItemTemplate {
  // The command that ends a sync session doubles as the sign that there is one. It changes the
  // labels of the save items and adds the item for ending the session; the save commands
  // themselves stay the same.
  const isLinked = isCommandEnabled('terminateKelvistaSyncSession')
  const { file } = strings
  return {
    label: file.file,
    id,
    submenu: [
      makeMainMenuItem('newProject'),
      makeSeparator(),
      makeMainMenuItem('promptOpenFile'),
      createRecentProjectsMenu(),
      makeCommandMenuItemTemplate(isLinked ? file.saveSyncedProject : file.saveProject, 'saveFile'),
      makeCommandMenuItemTemplate(isLinked ? file.saveSyncedProjectAs : file.saveProjectAs, 'saveAsFile'),
      ...(isLinked ? [makeMainMenuItem('terminateKelvistaSyncSession')] : []),
      makeSeparator(),
      makeMainMenuItem('importFile'),
      ...exportMenu(),
      makeSeparator(),
      makeMainMenuItem('transcribeProject'),
      makeSeparator(),
      makeMainMenuItem('quit'),
    ],
  }
}

/**
 * Without recent projects the submenu still holds the clear item, but disabled, whatever the state
 * of its command. The parent depends on `openFile` alone, so while that is disabled the clear item
 * is out of reach too.
 */
export function createRecentProjectsMenu(): MenuItemTemplate {
  const projects = Settings.recentProjects
  const clearMenu = makeMainMenuItem('clearRecentProjects')
  return {
    label: strings.file.openRecent,
    enabled: isCommandEnabled('openFile'),
    submenu:
      projects.length === 0
        ? [{ ...clearMenu, enabled: false }]
        : [...projects.map(createProjectMenuItem), makeSeparator(), clearMenu],
  }
}

export function createProjectMenuItem(path: string): MenuItemTemplate {
  const name = basename(path, dottedExtension(fileExtensions.verbolo))
  // The command carries the full path, so projects with the same name in different folders stay
  // distinct. The id must be reset after the spread: the template uses the command as id, and all
  // recent projects would share `openFile`.
  return { ...makeCommandMenuItemTemplate(name, 'openFile', path), id: undefined }
}

/**
 * Two parents side by side, for the whole project and for the selection. Each is enabled by its
 * own commands, so with nothing to export from a selection the first can still open.
 */
export const exportMenu = (): MenuItemTemplate[] => [
  {
    label: strings.file.export,
    enabled: isAnyCommandEnabled(
      'promptExportAudio',
      'exportTranscript',
      'showExportCaptionsModal',
      'showKelvistaExportOptions',
    ),
    submenu: [
      makeMainMenuItem('promptExportAudio'),
      makeMainMenuItem('exportTranscript'),
      makeMainMenuItem('showExportCaptionsModal'),
      makeMainMenuItem('showKelvistaExportOptions'),
    ],
  },
  {
    label: strings.file.exportSelection,
    enabled: isAnyCommandEnabled('promptExportAudioSelection', 'exportTranscriptSelection'),
    submenu: [makeMainMenuItem('promptExportAudioSelection'), makeMainMenuItem('exportTranscriptSelection')],
  },
]
