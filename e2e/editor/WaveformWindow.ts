import type { Locator, Page } from 'playwright-core'
import { classNames } from '../../src/renderer/foundation/screen/interfaceConstants'

export type Place = [x: number, y: number]

/** The waveform editor as a person sees and uses it. */
export class WaveformWindow {
  readonly page: Page
  readonly panel: Locator
  readonly sound: Locator
  readonly selection: Locator

  constructor(page: Page) {
    this.page = page
    this.panel = page.getByTestId('waveform-panel')
    this.sound = page.getByTestId('waveform-sound')
    this.selection = page.locator(`.${classNames.testClasses.waveformPanel.styledSelection}`)
  }

  async show(): Promise<void> {
    await this.page.getByRole('button', { name: 'Show/hide waveform editor' }).last().click()
    await this.panel.waitFor()
  }

  /** At the widest a pixel is a hundredth of a second, at the closest one sample. */
  async zoom(end: 'widest' | 'closest'): Promise<void> {
    const slider = this.page.getByRole('slider', { name: 'Drag to change zoom level' })
    await slider.press(end === 'widest' ? 'Home' : 'End')
    await slider.blur()
  }

  /** The box with the text of the first such word in sight. */
  word(text: string | RegExp): Locator {
    const boxes = this.panel.locator(`.${classNames.testClasses.waveformPanel.wordBoxText}`)
    return boxes.filter({ hasText: text }).first()
  }

  /** Presses on the middle of the element and keeps the button down. Returns the place. */
  async grab(element: Locator): Promise<Place> {
    const { x, y, width, height } = (await element.boundingBox())!
    const place: Place = [Math.round(x + width / 2), Math.round(y + height / 2)]
    await this.page.mouse.move(...place)
    await this.page.mouse.down()
    return place
  }

  async drag(element: Locator, right: number, down: number): Promise<void> {
    const [x, y] = await this.grab(element)
    await this.page.mouse.move(x + right, y + down, { steps: 4 })
    await this.page.mouse.up()
  }
}
