import {
  createAddSceneSubmenu,
  createClipboardMenuItems,
  createTranscriptContextMenuItems,
} from '../../renderer/chrome/menus/contextMenuItems'
import { createCustomWordOption } from '../../renderer/chrome/menus/editMenu'
import {
  type MenuItemTemplate,
  makeContextMenuItem,
  makeSeparator,
} from '../../renderer/chrome/menus/menuItems'
import type { EditingState } from '../../renderer/foundation/commands/commandArguments'
import { registerHandlers } from '../../renderer/foundation/commands/commandBus'
import { shell } from '../preamble'
import { MainWindow } from '../window/MainWindow'

/** The editor's context menus. The page says where and what for; a chosen item comes back to it as a command. */
export function registerContextMenus() {
  registerHandlers({
    showContextMenuMainThread: (_event, x, y, ...state) => popup(x, y, createEditingMenu(...state)),
    showUndeleteMenu: (_event, x, y, time, origin) =>
      popup(x, y, [makeContextMenuItem('undeletePointConfirmed', time, origin)]),
    showVolumeKeyframeMenu: (_event, x, y, time, edit) =>
      popup(x, y, [
        edit === 'add'
          ? makeContextMenuItem('addVolumeKeyframeConfirmed', time)
          : makeContextMenuItem('modifyVolumeKeyframeConfirmed', time, edit),
      ]),
    showSceneBarContextMenu: (_event, x, y, scene, start, end) =>
      popup(x, y, [
        createAddSceneSubmenu(scene),
        makeSeparator(),
        makeContextMenuItem('exportScene', start),
        makeContextMenuItem('deleteScene', start, end),
      ]),
    showCustomEffectContextMenu: (_event, x, y, effect) =>
      popup(x, y, [makeContextMenuItem('removeRecentCustomEffect', effect)]),
  })
}

function createEditingMenu(...state: EditingState): MenuItemTemplate[] {
  const [selectedWords, , hasSilence, hasNonSilence, isSingleWord, isEditingBoundary, source, isScripting] =
    state
  if (isScripting) return createClipboardMenuItems()
  if (isEditingBoundary) return [makeContextMenuItem('disableEditWordBoundary')]
  return [
    createCustomWordOption(selectedWords > 1),
    ...createTranscriptContextMenuItems(hasNonSilence, hasSilence, isSingleWord, source),
  ]
}

function popup(x: number, y: number, menu: MenuItemTemplate[]) {
  const window = shell.getFocusedWindow() ?? MainWindow.get()
  shell.menus
    .popup(menu, { x, y, window })
    .catch(error => console.error('Unable to show a context menu', error))
}
