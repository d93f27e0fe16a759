import type { FileDialogOptions, MessageBoxOptions, OpenDialogOptions } from '../../../shell/Shell'

/** A button's label, a chosen path or several, or nothing for a cancelled dialog. */
type Answer = string | string[] | undefined

/** Stands for the user in front of the native dialogs: a test says beforehand how each is answered. */
export class TestDialogs {
  /** The options of every dialog shown so far. */
  readonly shown: (MessageBoxOptions | FileDialogOptions)[] = []
  private readonly answers: (Answer | Promise<Answer>)[] = []

  /** A promise keeps the dialog open until it has its answer. */
  answerNext(answer: Answer | Promise<Answer>) {
    this.answers.push(answer)
  }

  showMessageBox = async (options: MessageBoxOptions) => {
    const { buttons = ['OK'], cancelId = 0, signal } = options
    const answer = await Promise.race([this.show(options), whenAborted(signal)])
    if (answer === undefined) return { response: cancelId }
    const response = buttons.indexOf(String(answer))
    if (response < 0) throw new Error(`The dialog has no button "${answer}": ${buttons.join(', ')}`)
    return { response }
  }

  showSaveDialog = async (options: FileDialogOptions) => {
    const answer = await this.show(options)
    return { canceled: answer === undefined, filePath: answer === undefined ? '' : String(answer) }
  }

  showOpenDialog = async (options: OpenDialogOptions) => {
    const answer = await this.show(options)
    return { canceled: answer === undefined, filePaths: answer === undefined ? [] : [answer].flat() }
  }

  private show(options: MessageBoxOptions | FileDialogOptions) {
    this.shown.push(options)
    if (this.answers.length === 0) {
      throw new Error(`Nobody answers the dialog "${options.title}": ${options.message}`)
    }
    return this.answers.shift()
  }
}

const whenAborted = (signal: AbortSignal | undefined) =>
  new Promise<undefined>(resolve => signal?.addEventListener('abort', () => resolve(undefined)))
