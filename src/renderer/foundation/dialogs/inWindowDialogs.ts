import { err, ok, type Result, ResultAsync } from 'neverthrow'
import { createStore } from 'zustand/vanilla'
import { strings } from '../../resources/strings'
import { Settings } from '../settings/Settings'
import { definedFields } from '../values/definedFields'

/** The error of a dialog that the user closed without an answer. */
export const DIALOG_CANCELED = 'DIALOG_CANCELED'

export type DialogType = 'info' | 'input' | 'dropdown' | 'progress' | 'import'

export interface DialogButtonOption {
  readonly text: string
  /** What the dialog completes with. */
  readonly id: string
  /** Yellow marks the main choice. */
  readonly textColor: 'yellow' | 'white'
}

export interface DialogInfoButton {
  readonly text: string
  /** The dialog stays open. */
  readonly callback: () => void
}

export interface DropdownDialogOption {
  readonly label: string
  readonly id: string
  readonly subOptions?: readonly DropdownDialogOption[]
}

interface CommonOptions {
  readonly subtitle?: string
  readonly okButtonText?: string
  /** Without it there is no Cancel button; Escape still cancels. */
  readonly allowCancel?: boolean
  readonly infoButton?: DialogInfoButton
}

interface WithButtons extends CommonOptions {
  /** They replace Cancel and OK. */
  readonly buttonOptions?: readonly DialogButtonOption[]
}

type InfoDialogOptions = WithButtons

interface ProgressDialogOptions extends WithButtons {
  /** The progress may be that of other work, whose end isn't the end of this dialog. */
  readonly isClosedByCaller?: boolean
}

interface InputDialogOptions extends WithButtons {
  readonly initialValue?: string
  readonly allowEmpty?: boolean
}

interface DropdownDialogOptions extends CommonOptions {
  readonly initialValue?: string
  readonly dropdownOptions?: readonly DropdownDialogOption[]
  /** A length of the style sheet. */
  readonly maxDropdownHeight?: string
}

/** The one dialog on show. Every show operation and every close replaces it whole. */
export interface DialogContainerState
  extends InputDialogOptions,
    DropdownDialogOptions,
    ProgressDialogOptions {
  readonly show: boolean
  /** Tells one request from the next. */
  readonly requestNumber: number
  readonly title: string
  /** The dialog's name for screen readers, where its content draws the title. */
  readonly label?: string
  readonly dialogType: DialogType
  readonly initialValue: string
  readonly allowEmpty: boolean
  readonly okButtonText: string
  readonly allowCancel: boolean
  readonly padBody: boolean
  readonly disableButtons: boolean
  /** In pixels */
  readonly width?: number
}

type Answer = Result<string, string>
export type Dialog = ResultAsync<string, string>
const canceled: Answer = err(DIALOG_CANCELED)

/** A fresh object each time: the window then draws it even when a dialog has closed before it was seen. */
const hiddenDialog = (): DialogContainerState => ({
  show: false,
  requestNumber: 0,
  title: '',
  dialogType: 'info',
  initialValue: '',
  allowEmpty: true,
  okButtonText: strings.ok,
  allowCancel: true,
  padBody: true,
  disableButtons: false,
})

export const dialogSlot = createStore<DialogContainerState>(hiddenDialog)

interface OpenDialog {
  readonly dialog: Dialog
  readonly settle: (answer: Answer) => void
  state: DialogContainerState
}

let requestCount = 0
/** The last one is on show. Those before it come back when it has been answered. */
const openDialogs: OpenDialog[] = []
let hostIsMounted = false
let answersAwaitingRedraw: (() => void)[] = []

function showLast(): void {
  const last = openDialogs.at(-1)
  dialogSlot.setState(last ? { ...last.state } : hiddenDialog(), true)
  if (!hostIsMounted) deliverAnswers()
}

/**
 * A caller learns of its answer only when the dialog is gone from the window: until then the dialog counts as
 * a blocking modal, and the command that the caller sends next would be dropped.
 */
function close(open: OpenDialog | undefined, answer: Answer): void {
  if (!open) return
  const isShown = open === openDialogs.at(-1)
  openDialogs.splice(openDialogs.indexOf(open), 1)
  if (isShown) {
    answersAwaitingRedraw.push(() => open.settle(answer))
    showLast()
  } else open.settle(answer)
}

function deliverAnswers(): void {
  const answers = answersAwaitingRedraw
  answersAwaitingRedraw = []
  for (const deliver of answers) deliver()
}

/** For the component that draws the dialog. It calls `wasDrawn` whenever the window shows the newest state. */
export function mountDialogHost(): { wasDrawn: () => void; unmount: () => void } {
  hostIsMounted = true
  return {
    wasDrawn: deliverAnswers,
    unmount: () => {
      hostIsMounted = false
      deliverAnswers()
    },
  }
}

function show(options: Partial<DialogContainerState>): Dialog {
  const state = {
    ...hiddenDialog(),
    allowEmpty: false,
    ...definedFields(options),
    show: true,
    requestNumber: ++requestCount,
  }
  const { promise, resolve: settle } = Promise.withResolvers<Answer>()
  const dialog = new ResultAsync(promise)
  openDialogs.push({ dialog, settle, state })
  showLast()
  return dialog
}

/** A message with a choice of buttons. Completes with the id of the clicked one, or "" for OK. */
export function showInfoDialog(title: string, options: InfoDialogOptions = {}) {
  return show({ ...options, dialogType: 'info', title, allowEmpty: options.buttonOptions === undefined })
}

/** A line of text to type. */
export function showInputDialog(title: string, options: InputDialogOptions = {}) {
  return show({ ...options, dialogType: 'input', title })
}

/** A choice from a list. Completes with the id of the chosen option. */
export function showDropdownDialog(title: string, options: DropdownDialogOptions = {}) {
  return show({ ...options, dialogType: 'dropdown', title })
}

/**
 * A wait that follows the progress of type "inputDialog". Completes with "progress-complete", the id of a
 * clicked button, or the failure's message as its error.
 */
export function showProgressDialog(title: string, options: ProgressDialogOptions = {}) {
  return show({ ...options, dialogType: 'progress', title })
}

/** How to import a file. Completes with "singleScene" or "smartScenes". */
export function showImportDialog() {
  return show({
    dialogType: 'import',
    label: strings.importWorkflow.dialogTitle,
    initialValue: Settings.selectedImportMode,
    width: 698,
    padBody: false,
    disableButtons: true,
  })
}

/** For the dialog on show, which starts with this value when it comes back from beneath another one. */
export function keepDialogValue(initialValue: string): void {
  const shown = openDialogs.at(-1)
  if (shown) shown.state = { ...shown.state, initialValue }
}

export function onCloseInputDialog(value: string, allowEmpty: boolean): void {
  if (value === '' && !allowEmpty) return
  close(openDialogs.at(-1), ok(value))
}

export function onCancelInputDialog(): void {
  close(openDialogs.at(-1), canceled)
}

/** Closes a progress dialog whose work failed. */
export function onFailInputDialog(message?: string): void {
  close(openDialogs.at(-1), err(message ?? strings.errorMessage.unspecifiedProgressFailureMessage))
}

/** For whoever has opened it. It may lie beneath another one, or have been answered already. */
export function closeDialog(dialog: Dialog, answer = canceled): void {
  const open = openDialogs.find(candidate => candidate.dialog === dialog)
  close(open, answer)
}

export function cancelAllDialogs(): void {
  while (openDialogs.length > 0) onCancelInputDialog()
}
