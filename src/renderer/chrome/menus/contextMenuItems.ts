/*
 * Builds lists of menu items for a transcript selection, the clipboard and adding scenes. The
 * caller passes in what it knows of the selection as flags, and these decide which items are in
 * the list at all; whether a listed item is enabled comes from the state of its command while the
 * list is being built. The arrays are plain data, so a caller can spread them into a larger menu.
 */
import type { ArgumentsOf } from '../../foundation/commands/commandArguments'
import { isCommandEnabled } from '../../foundation/commands/commandStates'
import type { CommandName } from '../../foundation/commands/commandTable'
import { channelFeatures } from '../../foundation/settings/featureSwitches'
import { strings } from '../../resources/strings'
import {
  isAnyCommandEnabled,
  type MenuItemTemplate,
  makeContextMenuItem,
  makeMainMenuItem,
  makeSeparator,
} from './menuItems'

/** For the selection in the document or the waveform, which is the `source` that the commands carry. */
export function createTranscriptContextMenuItems(
  hasNonSilence: boolean,
  hasSilence: boolean,
  isSingleWord: boolean,
  source: string,
): MenuItemTemplate[] {
  // Gives a list of one or none, so that the result can be spread: a disabled command leaves no
  // item behind, while the items made directly with `makeContextMenuItem` stay in the menu and are
  // merely disabled.
  const itemIfEnabled = <Name extends CommandName>(command: Name, ...args: ArgumentsOf<Name>) =>
    isCommandEnabled(command) ? [makeContextMenuItem(command, ...args)] : []
  return [
    makeSeparator(),
    makeContextMenuItem('splitSceneAtPlayhead', source),
    makeSeparator(),
    ...(isSingleWord ? createWordItems() : []),
    makeContextMenuItem('transcribeSelection', source),
    makeSeparator(),
    makeContextMenuItem('promptExportAudioSelection'),
    makeContextMenuItem('exportTranscriptSelection'),
    makeSeparator(),
    ...(hasNonSilence ? [makeContextMenuItem('silenceSelection', source)] : []),
    ...(hasSilence ? [makeContextMenuItem('unsilenceSelection')] : []),
    makeContextMenuItem('deleteSelection', source),
    makeSeparator(),
    ...(isAnyCommandEnabled('insertSilenceBefore', 'insertSilenceAfter') ? [makeSeparator()] : []),
    ...itemIfEnabled('insertSilenceBefore', source),
    ...itemIfEnabled('insertSilenceAfter', source),
    makeSeparator(),
    ...itemIfEnabled('ignoreFillerWord'),
    ...itemIfEnabled('alwaysIgnoreFillerWord'),
  ]
}

/**
 * Only for a selection of a single word. The dictionary item depends on the feature switch
 * `customPronunciations`, read anew on each call; the word boundary item does not.
 */
const createWordItems = (): MenuItemTemplate[] => [
  ...(channelFeatures.customPronunciations ? [makeContextMenuItem('addWordToDictionary')] : []),
  makeSeparator(),
  makeContextMenuItem('toggleEditWordBoundary'),
  makeSeparator(),
]

/**
 * Takes the labels of the main menu, not the context labels that the other items here prefer.
 */
export const createClipboardMenuItems = (): MenuItemTemplate[] => [
  makeMainMenuItem('cut'),
  makeMainMenuItem('copy'),
  makeMainMenuItem('paste'),
]

/**
 * Both commands carry the same `sceneIndex`, and the side is in the command itself: for scene 3
 * both send 3, not 2 and 4. The index is fixed when the menu is built, so a menu kept while scenes
 * move would still send the old one.
 */
export const createAddSceneSubmenu = (sceneIndex: number): MenuItemTemplate => ({
  label: strings.scenes.sceneControls.addScene,
  submenu: [
    makeContextMenuItem('addSceneBeforeIndex', sceneIndex),
    makeContextMenuItem('addSceneAfterIndex', sceneIndex),
  ],
})
