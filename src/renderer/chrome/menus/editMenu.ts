/*
 * Builds the Edit menu from the selection, the command states and the feature switches as they are
 * at the time of the call. Most items send a command under its main menu label. The submenus have
 * exported builders of their own, so each can be used without the whole menu. Where a submenu
 * holds nothing but commands, it is disabled once none of them can run, and the list in its
 * `enabled` has to match its items.
 */
import { channelFeatures } from '../../foundation/settings/featureSwitches'
import { strings } from '../../resources/strings'
import { FirstSelectionObservable } from '../../stores/firstSelection'
import {
  isAnyCommandEnabled,
  type MenuItemTemplate,
  makeCommandMenuItemTemplate,
  makeMainMenuItem,
  makeSeparator,
  makeSettingsCheckbox,
} from './menuItems'

export function createEditMenu(id: string): MenuItemTemplate {
  // Read once, so that the presence of the custom word item and its label come from the same
  // selection.
  const { firstSelectedWord, hasMoreThanOneSelectedWord } = FirstSelectionObservable.value
  return {
    label: strings.edit.edit,
    id,
    submenu: [
      makeMainMenuItem('undo'),
      makeMainMenuItem('redo'),
      makeSeparator(),
      makeMainMenuItem('cut'),
      makeMainMenuItem('copy'),
      makeMainMenuItem('paste'),
      makeMainMenuItem('selectAll'),
      ...(firstSelectedWord ? [createCustomWordOption(hasMoreThanOneSelectedWord)] : []),
      makeSeparator(),
      createSilenceMenu(),
      createDeleteMenu(),
      makeSeparator(),
      makeMainMenuItem('transcribeSelection', 'menu'),
      makeSeparator(),
      makeMainMenuItem('splitSelectedWord'),
      makeMainMenuItem('splitSceneAtPlayhead'),
      makeSeparator(),
      createJumpToMenu(),
      makeSeparator(),
      createNormalizeVolumeMenu(),
      makeSeparator(),
      createFindAndReplaceMenu(),
      createWordCountMenu(),
      ...(channelFeatures.settingsModal ? [makeSeparator(), makeMainMenuItem('showSettingsModal')] : []),
    ],
  }
}

/**
 * One command under two labels: with several words selected the label speaks of combining them,
 * with one word it doesn't. The caller makes sure that there is a selected word.
 */
export const createCustomWordOption = (hasMoreThanOneSelectedWord: boolean) =>
  makeCommandMenuItemTemplate(
    hasMoreThanOneSelectedWord ? strings.edit.customWordCombine : strings.edit.customWord,
    'promptReplaceSelection',
  )

/**
 * A command added to the submenu must also be added to `enabled`. Otherwise, when it alone can
 * run, the parent is disabled and the item can't be reached.
 */
export const createSilenceMenu = (): MenuItemTemplate => ({
  label: strings.edit.silenceSelectionContext,
  enabled: isAnyCommandEnabled(
    'silenceSelection',
    'unsilenceSelection',
    'silenceFillerWords',
    'silencePauses',
  ),
  submenu: [
    makeMainMenuItem('silenceSelection'),
    makeMainMenuItem('unsilenceSelection'),
    makeSeparator(),
    makeMainMenuItem('silenceFillerWords'),
    makeMainMenuItem('silencePauses'),
  ],
})

/**
 * Stays enabled without a selection as long as filler words can be deleted or pauses shortened,
 * since one command is enough.
 */
export const createDeleteMenu = (): MenuItemTemplate => ({
  label: strings.edit.deleteSelectionContext,
  enabled: isAnyCommandEnabled('deleteSelection', 'deleteFillerWords', 'promptShortenPauses'),
  submenu: [
    makeMainMenuItem('deleteSelection'),
    makeSeparator(),
    makeMainMenuItem('deleteFillerWords'),
    makeMainMenuItem('promptShortenPauses'),
  ],
})

export const createJumpToMenu = (): MenuItemTemplate => ({
  label: strings.edit.jumpTo,
  enabled: isAnyCommandEnabled('jumpToPreviousEdit', 'jumpToNextEdit'),
  submenu: [makeMainMenuItem('jumpToPreviousEdit'), makeMainMenuItem('jumpToNextEdit')],
})

/**
 * Has no `enabled`, unlike its neighbours: the checkbox changes a setting and needs no command, so
 * the submenu must open even when neither normalize command can run.
 */
export const createNormalizeVolumeMenu = (): MenuItemTemplate => ({
  label: strings.edit.normalizeVolume,
  submenu: [
    makeSettingsCheckbox('autoNormalizeOnImport', strings.edit.autoNormalizeOnImport),
    makeSeparator(),
    makeMainMenuItem('normalizeAll'),
    makeMainMenuItem('normalizeSection'),
  ],
})

export const createFindAndReplaceMenu = (): MenuItemTemplate => ({
  label: strings.find.editMenuContainer,
  enabled: isAnyCommandEnabled('showFindPanel', 'showFindPanelWithReplace'),
  submenu: [makeMainMenuItem('showFindPanel'), makeMainMenuItem('showFindPanelWithReplace')],
})

/**
 * Either count is enough to enable the parent; the item for the other then shows as disabled
 * within it.
 */
export const createWordCountMenu = (): MenuItemTemplate => ({
  label: strings.edit.wordCount.header,
  enabled: isAnyCommandEnabled('getWordCount', 'getSelectionWordCount'),
  submenu: [makeMainMenuItem('getWordCount'), makeMainMenuItem('getSelectionWordCount')],
})
