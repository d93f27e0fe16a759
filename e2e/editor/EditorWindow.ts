import type { Locator, Page } from 'playwright-core'
import {
  classNames,
  sectionScrollingContainerId,
} from '../../src/renderer/foundation/screen/interfaceConstants'
import type { RunningApplication } from '../application/Desktop'
import { dropFile } from '../application/dropFile'

/** The editor's window as a person sees and uses it. What reads gives the present state: poll it. */
export class EditorWindow {
  readonly application: RunningApplication
  readonly page: Page
  readonly list: Locator

  constructor(application: RunningApplication) {
    this.application = application
    this.page = application.page
    this.list = this.page.locator(`#${sectionScrollingContainerId}`)
  }

  /** Until the document is drawn and no dialog covers it. */
  async waitForDocument(): Promise<void> {
    await this.list.locator(`.${classNames.scriptSection}`).first().waitFor()
    await this.page.locator(`.${classNames.basicModal}`).first().waitFor({ state: 'detached' })
  }

  /** The first word with that text among those that are drawn. */
  word(text: string): Locator {
    return this.list.locator(`.${classNames.transcriptItemText}`).getByText(text, { exact: true }).first()
  }

  button(name: string): Locator {
    return this.page.getByRole('button', { name })
  }

  async press(...keys: string[]): Promise<void> {
    for (const key of keys) await this.page.keyboard.press(key)
  }

  chooseFromContextMenu(label: string): Promise<void> {
    return this.page.locator('.menu .label').getByText(label, { exact: true }).click()
  }

  drop(file: string): Promise<void> {
    return dropFile(this.page, file)
  }

  /** Moves the mouse itself onto the element and does more there. Two clicks of one call make a double click. */
  async pointAt(element: Locator, ...actions: string[]): Promise<void> {
    const { x, y, width, height } = (await element.boundingBox())!
    const place = [x + width / 2, y + height / 2].map(pixels => `${Math.round(pixels)}`)
    const move = ['getactivewindow', 'mousemove', '--window', '%1', ...place]
    await this.application.desktop.xdotool(...move, ...actions)
  }

  /** Drags from the first word to the last, or clicks the one. */
  async select(first: string, last?: string): Promise<void> {
    if (!last) return this.word(first).click()
    await this.word(first).hover()
    await this.page.mouse.down()
    // Moves right after the window got the focus are ignored.
    do await this.word(last).hover()
    while (!(await this.readSelection()).split(' ').includes(last))
    await this.page.mouse.up()
  }

  /** The words that are drawn; "#" stands between scenes. */
  readonly readText = (): Promise<string> =>
    this.list
      .locator(`.${classNames.scriptSection}`)
      .evaluateAll(
        (scenes, text) =>
          scenes
            .map(scene => [...scene.querySelectorAll(text)].map(word => word.textContent).join(' '))
            .join(' # '),
        `.${classNames.transcriptItemText}`,
      )

  /** The drawn words that are selected whole. */
  readonly readSelection = async (): Promise<string> => {
    const selected = this.list.locator(`.${classNames.transcriptItem}[data-selected]`)
    return (await selected.allTextContents()).join(' ')
  }
}
