import { once } from 'node:events'
import { mkdir } from 'node:fs/promises'
import type { Browser } from '../browser/Browser'
import type { BrowserPage } from '../browser/BrowserPage'
import type {
  Display,
  FileDialogOptions,
  MessageBoxOptions,
  OpenDialogOptions,
  PageRequest,
  PageResponse,
  Rectangle,
  ShellAppearance,
  ShellDialogs,
} from '../Shell'
import type { LoopbackServer } from '../server/LoopbackServer'
import { askDrive } from '../system/askDrive'
import { centerIn, fitOnDisplay, placeWindow } from '../windows/placeWindow'
import { type DialogPage, renderDialogPage } from './dialogPage'
import { explainFailure } from './explainFailure'
import { describeFileDialog, fileDialogSize } from './fileDialog'
import { findSaveTarget } from './findSaveTarget'
import { listFolder } from './listFolder'
import { describeMessageBox, getCancelId, messageBoxWidth } from './messageBox'

interface DialogParts {
  browser: Browser
  server: LoopbackServer
  appearance: ShellAppearance
  /** Titles of dialogs that bring none. */
  name: string
  hasDisplay: boolean
  findDisplays(): Promise<Display[]>
  getPath(name: string): string
  onClosed(): void
}

/** What a dialog needs of the window that it belongs to. */
export interface DialogOwner {
  readonly isVisible: boolean
  /** Where it is just now. */
  findBounds?(): Promise<Rectangle>
  /** Returns how to let go. */
  holdForDialog?(dialog: HeldDialog): () => void
}

export interface HeldDialog {
  bringForward(): void
  /** By Escape in its owner, also while the dialog's window is still on the way. */
  cancel(isAfterPause: boolean): void
}

interface OpenDialog {
  page: DialogPage
  answer(text: string): void
  setHeight(height: number): void
}

type Size = Pick<Rectangle, 'width' | 'height'>

const basePath = '/.shell/dialogs/'

/**
 * Dialogs in windows and processes of their own: they need no open window, and a page that waits for one may stand
 * still.
 */
export class Dialogs implements ShellDialogs {
  private readonly parts: DialogParts
  private readonly open = new Map<string, OpenDialog>()
  private lastId = 0

  constructor(parts: DialogParts) {
    this.parts = parts
    parts.server.serve(basePath, request => this.serve(request))
    parts.server.serve('/.shell/fonts/', ({ path }) => {
      const font = parts.appearance.fontFaces[Number(path.split('/').at(-1))]
      return font ? { body: { file: font.file } } : { status: 404 }
    })
  }

  async showMessageBox(options: MessageBoxOptions, owner?: DialogOwner) {
    const page = describeMessageBox(options, this.parts.name)
    const answer = await this.show(page, { width: messageBoxWidth, height: 180 }, owner, options)
    return { response: answer === undefined ? getCancelId(options) : Number(answer) }
  }

  async showSaveDialog(options: FileDialogOptions, owner?: DialogOwner) {
    const [filePath = ''] = await this.chooseFiles('save', options, owner)
    return { canceled: !filePath, filePath }
  }

  async showOpenDialog(options: OpenDialogOptions, owner?: DialogOwner) {
    const filePaths = await this.chooseFiles('open', options, owner)
    return { canceled: !filePaths.length, filePaths }
  }

  private async chooseFiles(
    kind: 'open' | 'save',
    options: OpenDialogOptions,
    owner?: DialogOwner,
  ): Promise<string[]> {
    const page = await describeFileDialog(kind, options, this.parts.getPath)
    const answer = await this.show(page, fileDialogSize, owner)
    return answer ? JSON.parse(answer) : []
  }

  /** The dialog's answer, or nothing when it was closed. */
  private async show(
    page: DialogPage,
    size: Size,
    owner?: DialogOwner,
    { signal, isUnasked }: Pick<MessageBoxOptions, 'signal' | 'isUnasked'> = {},
  ) {
    if (!this.parts.hasDisplay)
      throw new Error(`A dialog needs a display, and this machine has none: ${page.title}`)
    await this.parts.browser.start()
    if (signal?.aborted) return undefined
    const id = String(++this.lastId)
    const address = `${this.parts.server.origin}${basePath}${id}`
    const height = Promise.withResolvers<number>()
    const answered = Promise.withResolvers<string>()
    this.open.set(id, { page, answer: answered.resolve, setHeight: height.resolve })
    const cancelled = Promise.withResolvers<undefined>()
    const cancel = () => cancelled.resolve(undefined)
    let window: BrowserPage | undefined
    // Held first: what the user types now is meant for the dialog.
    const release = owner?.holdForDialog?.({
      bringForward: () => void window?.send('Page.bringToFront').catch(() => {}),
      cancel: isAfterPause => (isAfterPause || !isUnasked) && cancel(),
    })
    try {
      const place = await this.findPlace(owner)
      const opened = await this.parts.browser.openWindow({
        ...place(size),
        title: page.title,
        address,
      })
      window = opened
      opened.firstLoad?.then(end => end === 'stopped' && cancel()).catch(() => {})
      void height.promise.then(height => opened.setBounds(place({ ...size, height }))).catch(() => {})
      void opened.closed.then(cancel)
      return await Promise.race([answered.promise, cancelled.promise, getAbort(signal)])
    } finally {
      this.open.delete(id)
      this.parts.onClosed()
      // First: the owner has the keyboard as soon as this window has gone, and the user may type on at once.
      release?.()
      await window?.close()
    }
  }

  private async serve({ method, path, query, readBody, signal }: PageRequest): Promise<PageResponse> {
    const [id = '', request] = path.slice(basePath.length).split('/')
    const dialog = this.open.get(id)
    if (!dialog) return { status: 404 }
    if (request === 'painted') {
      if (!signal.aborted) await once(signal, 'abort')
      return { status: 204 }
    }
    if (method !== 'POST') {
      if (request !== 'folder') return renderDialogPage(dialog.page, this.parts.appearance)
      return toJson(await listFolder(query.get('path') ?? ''))
    }
    const text = Buffer.from(await readBody()).toString()
    if (request === 'answer') dialog.answer(text)
    else if (request === 'height') dialog.setHeight(Number(text))
    else if (request === 'target') return toJson(await findSaveTarget(JSON.parse(text)))
    else if (request === 'create') return createFolder(query.get('path') ?? '')
    return { status: 204 }
  }

  /** Over the middle of its owner, or of the display. */
  private async findPlace(owner?: DialogOwner): Promise<(size: Size) => Rectangle> {
    const [displays, bounds] = await Promise.all([
      this.parts.findDisplays(),
      owner?.isVisible ? owner.findBounds?.() : undefined,
    ])
    return size => (bounds ? fitOnDisplay(centerIn(bounds, size), displays) : placeWindow(size, displays))
  }
}

const toJson = (value: unknown): PageResponse => ({
  headers: { 'content-type': 'application/json' },
  body: JSON.stringify(value),
})

const createFolder = (path: string): Promise<PageResponse> =>
  askDrive(path, path => mkdir(path)).then(
    () => ({ status: 204 }),
    error => ({ status: 409, body: explainFailure(error) }),
  )

const getAbort = (signal?: AbortSignal) =>
  new Promise<undefined>(resolve => {
    // It may have come while the window opened.
    if (signal?.aborted) resolve(undefined)
    signal?.addEventListener('abort', () => resolve(undefined), { once: true })
  })
