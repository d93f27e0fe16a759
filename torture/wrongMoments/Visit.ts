import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import type { RunningApplication } from '../../e2e/application/Desktop'
import { DialogWindow } from '../../e2e/application/DialogWindow'
import { findUnhandledError } from '../../e2e/application/findUnhandledError'
import { EditorWindow } from '../../e2e/editor/EditorWindow'
import type { Random } from '../../src/engine/testing/random'
import { classNames } from '../../src/renderer/foundation/screen/interfaceConstants'
import type { Belongings } from './Belongings'
import { controls, Hands } from './Hands'
import { pickWhim, type WhimKind } from './whims'

const PATIENCE = 90_000
const pauses = [0, 0, 0, 0, 0, 20, 100, 300, 700]
const calming = /^(Cancel|Close|OK|Done|No|Continue)\b/i

/** One run of the application, with somebody in front of it who waits for nothing. */
export class Visit {
  hasEnded = false
  private readonly application: RunningApplication
  private readonly belongings: Belongings
  private readonly random: Random
  private readonly note: (deed: string) => void
  private readonly hands: Hands
  private readonly window: EditorWindow

  constructor(
    application: RunningApplication,
    belongings: Belongings,
    random: Random,
    note: (deed: string) => void,
  ) {
    this.application = application
    this.belongings = belongings
    this.random = random
    this.note = note
    this.window = new EditorWindow(application)
    this.hands = new Hands(application.page, random, note)
  }

  /** Ends early when the application was closed, and ended well. */
  async live(works: number, checkName: string): Promise<void> {
    try {
      for (let count = 0; count < works; count++) await this.disturbSomeWork()
      await this.calmDown()
      await this.saveAndOpen(checkName)
    } catch (error) {
      this.demandNoError()
      const code = await Promise.race([
        this.application.ended,
        setTimeout(this.application.page.isClosed() ? 30_000 : 3000, 'runs', { ref: false }),
      ])
      if (code === 'runs') throw error
      if (code !== 0) throw new Error(`The application ended with code ${code}`)
      this.hasEnded = true
    }
    this.demandNoError()
  }

  private async disturbSomeWork(): Promise<void> {
    const { hands, random, belongings } = this
    if (random.below(4) > 0) await this.calmDown(1)
    // An empty project offers little to go wrong.
    if ((await this.window.readText()) === '' && random.below(4) > 0) {
      await hands.drop(random.pick(belongings.listProjects()))
      await this.calmDown(4)
    }
    await this.followWhim('work')
    for (let count = random.below(5); count >= 0; count--) await this.followWhim('disturbance')
    while (await this.answerAnyhow());
  }

  private async followWhim(kind: WhimKind): Promise<void> {
    const { hands, random, belongings } = this
    const startAgain = (file: string) => this.startAgain(file)
    const awaitDialog = async () => {
      for (let look = 0; look < 40; look++, await setTimeout(50)) if (await this.answerAnyhow()) return true
      return false
    }
    for (const step of pickWhim(kind, { hands, random, belongings, startAgain, awaitDialog })) {
      // Left open, a dialog takes all input, but not a second start or the end of some work.
      while (random.below(8) > 0 && (await this.answerAnyhow()));
      const isDone = await step()
      await setTimeout(random.pick(pauses))
      this.demandNoError()
      if (!isDone) return
      if (random.below(20) === 0) await this.followWhim('disturbance')
    }
  }

  private async startAgain(file: string): Promise<boolean> {
    this.note(`second start: ${file}`)
    // Should the first one be closing, this one takes its place and stays.
    const second = this.application.desktop.run({ args: [file] })
    await Promise.race([second.ended, this.application.ended])
    second.process.kill('SIGKILL')
    return true
  }

  private async answerAnyhow(): Promise<boolean> {
    const { random, belongings } = this
    const dialog = await DialogWindow.find(this.application.page)
    if (!dialog) return false
    this.demandNoError()
    if (dialog.kind === 'message') return this.press(dialog, random.pick(dialog.buttons))
    if (random.below(5) === 0) return this.press(dialog, 'Cancel')
    const isProject = dialog.text.includes('.verbolo')
    const extension = /\*(\.\w+)/.exec(dialog.text)?.[1] ?? ''
    const choices = {
      open: isProject ? belongings.listProjects() : belongings.imports,
      save: isProject
        ? [
            join(belongings.projects, `Copy ${random.below(4)}.verbolo`),
            random.pick(belongings.listProjects()),
          ]
        : [join(belongings.exports, `Export ${random.below(2)}${extension}`)],
    }
    const file = random.pick(choices[dialog.kind])
    this.note(`${dialog.kind} dialog: ${file}`)
    await dialog.choose(file)
    return true
  }

  private async press(dialog: DialogWindow, label: string): Promise<boolean> {
    this.note(`"${dialog.text.slice(0, 150)}": ${label}`)
    await dialog.press(label)
    return true
  }

  /** Lets the work end, and closes what is open. Work is never cancelled: that would hide one that hangs. */
  private async calmDown(furtherLooks = 8): Promise<void> {
    this.note('calm down')
    let calmLooks = 0
    await this.waitFor('a window that takes input', async () => {
      calmLooks = (await this.closeSomething()) ? 0 : calmLooks + 1
      return calmLooks > furtherLooks
    })
  }

  /** False when nothing was open or at work. */
  private async closeSomething(): Promise<boolean> {
    const { hands } = this
    const { page } = this.application
    const dialog = await DialogWindow.find(page)
    if (dialog)
      return this.press(dialog, dialog.buttons.find(label => calming.test(label)) ?? dialog.buttons[0])
    if (await hands.clickIfThere(controls, /^Stop recording/)) return true
    if (await hands.clickIfThere(`[role=dialog]:not(:has([role=progressbar])) ${controls}`, calming))
      return true
    if ((await page.getByRole('progressbar').count()) > 0) return true
    const isCovered = (await page.locator(`.${classNames.basicModal}, [role=tabpanel], .menu`).count()) > 0
    return isCovered && ((await hands.clickIfThere(controls, /^Close$/)) || hands.press('Escape'))
  }

  /** Saves a copy, leaves it for a new project and opens it again. */
  private async saveAndOpen(name: string): Promise<void> {
    const { hands, belongings } = this
    const { page } = this.application
    const file = join(belongings.projects, name, `${name}.verbolo`)
    const hasTitle = async (title: RegExp) =>
      title.test((await page.locator('header').first().textContent()) ?? '')
    const isOpen = () => hasTitle(new RegExp(`${name}$`))

    await this.waitFor('the dialog that saves', async () => {
      const dialog = await DialogWindow.find(page)
      if (dialog?.kind === 'save' && dialog.text.includes('.verbolo')) {
        await dialog.choose(join(belongings.projects, `${name}.verbolo`))
        return true
      }
      await this.calmDown()
      if (await hands.chooseFromMenu(['File', 'Save.* As']))
        await this.waitFor('a dialog', () => DialogWindow.find(page))
      return false
    })
    await this.waitFor('the save', async () => existsSync(file) && (await isOpen()))
    await this.calmDown()
    const shown = (await this.window.readText()).replaceAll(/[# ]/g, '')
    const saved = (await belongings.readWords(file)).join('').replaceAll(/[# ]/g, '')
    if (!saved.includes(shown)) throw new Error(`The window shows "${shown}", the file holds "${saved}"`)

    await hands.chooseFromMenu(['File', 'New'])
    await this.waitFor('a new project', async () => !(await isOpen()))
    await this.calmDown()
    await hands.drop(file)
    await this.waitFor('the saved project', isOpen)
    await this.calmDown()
    for (const other of belongings.listProjects()) await belongings.readWords(other)
  }

  private async waitFor(what: string, hasCome: () => Promise<unknown>): Promise<void> {
    const end = Date.now() + PATIENCE
    while (!(await hasCome())) {
      this.demandNoError()
      if (Date.now() > end) throw new Error(`Waited in vain for ${what}`)
      await setTimeout(50)
    }
  }

  private demandNoError(): void {
    const error = findUnhandledError(this.application)
    if (error) throw new Error(error)
  }
}
