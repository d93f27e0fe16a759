import { sendLocalCommand } from '../../foundation/commands/commandBus'
import { isCommandEnabled } from '../../foundation/commands/commandStates'
import {
  type CommandRecord,
  type MainCommandName,
  mainCommands,
} from '../../foundation/commands/commandTable'
import { elementHasParentWithClass } from '../../foundation/screen/elements'
import { classNames } from '../../foundation/screen/interfaceConstants'
import { debounceToIdleCallback } from '../../foundation/tasks/scheduling'
import { bindKeys, isTypedIntoText, type StopTest } from './keyBinder'
import { isLayerOpen } from './openLayers'

/** Binds the keys of the command table for as long as the page lives. */
export function initializeShortcuts(): void {
  const commands = new Map<string, CommandRecord>()
  for (const command of Object.values(mainCommands)) {
    for (const key of command.keys ?? []) commands.set(key, command)
  }

  const shouldStop: StopTest = (event, element, key) => {
    const command = commands.get(key)
    if (!command) return true
    if (command.alwaysIntercept) event.preventDefault()
    if (isLayerOpen() || !isCommandEnabled(command.cmd)) return true
    if (elementHasParentWithClass(element, classNames.hotkeyBoundary)) return true
    const belongsToProject = command.allowWithinInputs || (isHistory(command) && isNumberField(element))
    return !belongsToProject && isTypedIntoText(event)
  }

  // Held keys can repeat faster than the page edits, so a repeat waits for an idle moment. A press never waits:
  // the letter behind it would overtake it, and of two quick ones only the last would count.
  const runCommand = (command: MainCommandName) => (event: KeyboardEvent, key: string) => {
    // A held key would stop what it has started.
    if (event.repeat && command === 'togglePlayPause') return true
    if (event.repeat) debounceToIdleCallback(key, () => sendLocalCommand(command))
    else sendLocalCommand(command)
    return true
  }
  const bindings = [...commands].map(
    ([key, command]) => [key, runCommand(command.cmd as MainCommandName)] as const,
  )
  bindKeys(new Map(bindings), shouldStop)
}

const isHistory = ({ cmd }: CommandRecord) => cmd === 'undo' || cmd === 'redo'

/** It writes at every key, and corrects what is typed: the browser's own undo would mix digits of several numbers. */
const isNumberField = (element: Element | null) =>
  element instanceof HTMLInputElement && element.type === 'number'
