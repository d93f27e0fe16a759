import type {
  FileDialogOptions,
  MessageBoxOptions,
  OpenDialogOptions,
  Shell,
  ShellWindow,
} from '../../../shell/Shell'
import { strings } from '../../resources/strings'
import { app_info_default } from '../appInfo'
import { sendCommand } from '../commands/commandBus'
import { invokableCommands } from '../messages/requestNames'
import { getMainThreadShell, getMainThreadShim, getPageShim } from '../system/nodeShim'

const abortRequest = 'abort-message-box'

/** Of the message boxes that this process has open, the newest last. */
const openBoxes: AbortController[] = []

async function _showMessageBox(options: MessageBoxOptions) {
  const box = new AbortController()
  openBoxes.push(box)
  try {
    return await getShell().dialogs.showMessageBox({ ...options, signal: box.signal }, getOwner())
  } finally {
    openBoxes.splice(openBoxes.indexOf(box), 1)
  }
}

const _showSaveDialog = async (options: FileDialogOptions) =>
  getShell().dialogs.showSaveDialog(options, getOwner())
const _showOpenDialog = async (options: OpenDialogOptions) =>
  getShell().dialogs.showOpenDialog(options, getOwner())

function getShell(): Shell {
  const shell = getMainThreadShell()
  if (!shell) throw new Error('This thread can show no dialogs')
  return shell
}

/** Dialogs of the start come before the main window. */
function getOwner(): ShellWindow | undefined {
  const mainWindow = getMainThreadShim()?.MainWindow
  return mainWindow?.isOpen() ? mainWindow.get() : undefined
}

type DialogRequest = 'showMessageBox' | 'showSaveDialog' | 'showOpenDialog'

/** Both processes count the dialog as open until it is answered, whichever of them asked for it. */
export function withModalBlocking<Options, Answer>(
  showInMainProcess: (options: Options) => Promise<Answer>,
  request: DialogRequest,
) {
  return async (options: Options): Promise<Answer> => {
    sendCommand('setBlockingModal', true)
    try {
      const page = getPageShim()
      return await (page ? page.messenger.invoke(request, options) : showInMainProcess(options))
    } finally {
      sendCommand('setBlockingModal', false)
    }
  }
}

export const showMessageBox = withModalBlocking(_showMessageBox, invokableCommands.showMessageBox)
export const showSaveDialog = withModalBlocking(_showSaveDialog, invokableCommands.showSaveDialog)
export const showOpenDialog = withModalBlocking(_showOpenDialog, invokableCommands.showOpenDialog)

/** The main process's side of the page's dialogs. */
export function registerDialogHandlers(): void {
  const { messages } = getShell()
  messages.handle(invokableCommands.showMessageBox, (_event, options) => _showMessageBox(options))
  messages.handle(invokableCommands.showSaveDialog, (_event, options) => _showSaveDialog(options))
  messages.handle(invokableCommands.showOpenDialog, (_event, options) => _showOpenDialog(options))
  messages.on(abortRequest, abortMessageBox)
}

/** Closes the newest open message box as if the user had cancelled it. */
export function abortMessageBox(): void {
  const page = getPageShim()
  if (page) page.messenger.send(abortRequest)
  else openBoxes.findLast(box => !box.signal.aborted)?.abort()
}

const errorBoxPromises = new Map<string, ReturnType<typeof showMessageBox>>()

/** One box serves all callers with the same texts. */
export function showErrorDialog(
  message: string,
  title: string = app_info_default.name,
  detail?: string,
  isUnasked = false,
) {
  const key = [title, message, detail].join('-')
  const open = errorBoxPromises.get(key)
  if (open) return open
  const options = { title, message, ...(detail && { detail }), ...(isUnasked && { isUnasked }) }
  const box = showMessageBox({ type: 'error', ...options }).finally(() => errorBoxPromises.delete(key))
  errorBoxPromises.set(key, box)
  return box
}

/** For an error that doesn't answer a command: see `MessageBoxOptions`. */
export const showUnaskedError = (message: string, title?: string, detail?: string) =>
  showErrorDialog(message, title, detail, true)

async function chooseButton(message: string, title: string, buttons: string[], defaultId: number) {
  const box = await showMessageBox({ type: 'error', title, message, buttons, defaultId, noLink: true })
  return box.response
}

/** True to retry */
export const showRetryDialog = async (message: string, title: string = app_info_default.name) =>
  (await chooseButton(message, title, [strings.retry, strings.exit], 0)) === 0

export const showRetryOrContinueDialog = async (
  message: string,
  title: string = app_info_default.name,
  continueText: string = strings.continue,
) => ((await chooseButton(message, title, [strings.retry, continueText], 0)) === 0 ? 'retry' : 'continue')

/** True to select a folder */
export const showSelectFolderOrQuitDialog = async (
  message: string,
  cancelText: string,
  title: string = app_info_default.name,
) => (await chooseButton(message, title, [cancelText, strings.file.selectFolder], 1)) === 1
