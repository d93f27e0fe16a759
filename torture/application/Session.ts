import { setTimeout } from 'node:timers/promises'
import type { RunningApplication } from '../../e2e/application/Desktop'
import { answerDialog, findDialog } from '../../e2e/application/dialogs'
import { EditorWindow } from '../../e2e/editor/EditorWindow'
import type { randomFrom } from '../../src/engine/testing/random'
import { TIMEOUT } from '../../src/renderer/model/project/files/AutoSaver'
import type { Talk } from './Talk'

export const BACKUP_INTERVAL = 300
const PATIENCE = 30_000

/** Somebody who edits the talk in the window, with mouse and keyboard, and remembers what they did. */
export class Session {
  /** What the document has held, the oldest first. A state is noted before its key is pressed. */
  readonly states: { words: string; time: number }[] = []
  /** The newest state that was seen to be on the disk. Nothing older may come back. */
  safeState = 0
  /** From the key until the file is replaced. */
  isSaving = false
  private readonly application: RunningApplication
  private readonly window: EditorWindow
  private readonly talk: Talk
  private readonly undoSteps: string[] = []
  private isKilled = false

  constructor(application: RunningApplication, talk: Talk) {
    this.application = application
    this.window = new EditorWindow(application)
    this.talk = talk
  }

  /** Takes the backup if one is offered. Gives the file that was read, and the words in the window. */
  async waitForProject(): Promise<{ file: string; words: string }> {
    const { page } = this.application
    let file = this.talk.file
    await page.evaluate(
      ([usual, short]) => {
        const start = window.setInterval
        const hurried = (run: () => void, time: number) => start(run, time === usual ? short : time)
        Object.assign(window, { setInterval: hurried })
      },
      [TIMEOUT, BACKUP_INTERVAL],
    )
    await this.waitFor('the project', async () => {
      if (await findDialog(page, 'Auto-saved')) {
        file = this.talk.findNewestBackup()!
        await answerDialog(page, 'Auto-saved')
      }
      return (await this.window.readText()) !== ''
    })
    const words = await this.window.readText()
    this.states.push({ words, time: Date.now() })
    return { file, words }
  }

  async editUntilKilled(random: ReturnType<typeof randomFrom>, maySave: boolean, onSave: () => void) {
    try {
      while (true) {
        const choice = random.below(20)
        const words = this.words.split(' ')
        if (choice < 2 && maySave) await this.save(onSave)
        else if (choice < 5) await this.waitForBackup()
        else if (this.undoSteps.length > 0 && (choice < 11 || words.length === 1)) await this.undo()
        else if (words.length > 1) await this.delete(random.pick(words))
        else await setTimeout(BACKUP_INTERVAL)
        if (this.isKilled) return
      }
    } catch (error) {
      if (!this.isKilled) throw error
    }
  }

  markKilled(): void {
    this.isKilled = true
  }

  /** The modals of opening and saving stay for a moment, and take the keys. */
  waitForModal(): Promise<void> {
    const modals = this.application.page.getByRole('progressbar')
    return this.waitFor('the end of the progress', async () => (await modals.count()) === 0)
  }

  private get words(): string {
    return this.states.at(-1)!.words
  }

  private async delete(word: string): Promise<void> {
    await this.window.select(word)
    this.undoSteps.push(this.words)
    const others = this.words.split(' ').filter(other => other !== word)
    await this.press('Delete', others.join(' '))
  }

  private undo(): Promise<void> {
    return this.press('Control+z', this.undoSteps.pop()!)
  }

  private async press(key: string, words: string): Promise<void> {
    this.states.push({ words, time: Date.now() })
    await this.application.page.keyboard.press(key)
    await this.waitFor(`"${words}" after ${key}`, async () => (await this.window.readText()) === words)
  }

  private async save(onSave: () => void): Promise<void> {
    const { page } = this.application
    const before = this.talk.savedTime
    const isFirst = !this.talk.isSaved
    // A first save that was killed has left its folder.
    const hasFolder = this.talk.hasFolder
    await page.keyboard.press('Control+s')
    if (isFirst) await answerDialog(page, 'Save', 'Talk')
    if (isFirst && hasFolder) await answerDialog(page, 'Replace')
    this.isSaving = true
    onSave()
    await this.waitFor('the save', () => this.talk.savedTime !== before)
    this.isSaving = false
    this.safeState = this.states.length - 1
    await this.waitForModal()
  }

  private async waitForBackup(): Promise<void> {
    const state = this.states.length - 1
    // Of words that were there before, nobody can tell which time it is that a backup holds.
    if (state === this.safeState || this.states.findIndex(({ words }) => words === this.words) < state) return
    await this.waitFor('a backup', async () => {
      const backup = this.talk.findNewestBackup()
      // It may be removed, or be an old one whose recording has moved.
      return backup !== undefined && (await this.talk.read(backup).catch(() => '')) === this.words
    })
    this.safeState = state
  }

  private async waitFor(what: string, hasCome: () => boolean | Promise<boolean>): Promise<void> {
    const end = Date.now() + PATIENCE
    while (!(await hasCome())) {
      if (this.isKilled || Date.now() > end) throw new Error(`Waited in vain for ${what}`)
      await setTimeout(5)
    }
  }
}
