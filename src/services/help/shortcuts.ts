import type { PageSection } from '../frame/showPage'

/** A command that has keys, as the application's own table has it. */
export interface Shortcut {
  readonly command: string
  /** As in a menu or a tooltip. */
  readonly label?: string
  /** As the user reads them. */
  readonly keys: readonly string[]
}

/** As people look for them. */
const groups: readonly (readonly [title: string, commands: readonly string[]])[] = [
  [
    'Play and record',
    [
      'togglePlayPause',
      'toggleRecording',
      'jumpToStart',
      'jumpToEnd',
      'jumpToPreviousEdit',
      'jumpToNextEdit',
    ],
  ],
  [
    'Select words',
    [
      'selectionMovePreviousWord',
      'selectionMoveNextWord',
      'selectionMoveUp',
      'selectionMoveDown',
      'nudgeSelectionLeft',
      'nudgeSelectionRight',
      'nudgeSelectionUp',
      'nudgeSelectionDown',
      'selectAll',
      'clearSelection',
    ],
  ],
  [
    'Edit',
    [
      'undo',
      'redo',
      'deleteSelection',
      'silenceSelection',
      'unsilenceSelection',
      'cut',
      'copy',
      'paste',
      'toggleScriptingMode',
      'promptReplaceSelection',
      'showFindPanel',
      'showFindPanelWithReplace',
    ],
  ],
  ['Show and hide', ['toggleSceneBar', 'toggleWaveform', 'toggleVideoPreview', 'togglePropertiesPanel']],
  [
    'Projects and files',
    ['newProject', 'promptOpenFile', 'saveFile', 'saveAsFile', 'importFile', 'promptExportAudio'],
  ],
]

/** For what no menu and no tooltip names. */
const words: Readonly<Record<string, string>> = {
  togglePlayPause: 'Play or pause',
  toggleRecording: 'Start or stop a recording',
  selectionMovePreviousWord: 'The word before',
  selectionMoveNextWord: 'The next word',
  selectionMoveUp: 'The word above',
  selectionMoveDown: 'The word below',
  nudgeSelectionLeft: 'Extend by a word to the left',
  nudgeSelectionRight: 'Extend by a word to the right',
  nudgeSelectionUp: 'Extend by a line upwards',
  nudgeSelectionDown: 'Extend by a line downwards',
  clearSelection: 'Select nothing',
  promptReplaceSelection: 'Correct the selected words',
}

/** Every command that has keys. One that is in no group comes last, with the rest. */
export function groupShortcuts(shortcuts: readonly Shortcut[]): PageSection[] {
  const rest = new Map(shortcuts.map(shortcut => [shortcut.command, shortcut]))
  const take = (command: string) => {
    const shortcut = rest.get(command)
    rest.delete(command)
    return shortcut ? [shortcut] : []
  }
  const sections = groups.map(([title, commands]) => ({ title, shortcuts: commands.flatMap(take) }))
  return [...sections, { title: 'More', shortcuts: [...rest.values()] }]
    .filter(section => section.shortcuts.length > 0)
    .map(({ title, shortcuts }) => ({
      title,
      rows: shortcuts.map(({ command, label, keys }): [string, string] => [
        words[command] ?? label ?? command,
        keys.join(', '),
      ]),
    }))
}
