import type { Locator, Page } from 'playwright-core'

/** The properties panel as a person sees and uses it. What reads gives the present state: poll it. */
export class EffectsPanel {
  readonly area: Locator
  private readonly page: Page

  constructor(page: Page) {
    this.page = page
    this.area = page.getByRole('region', { name: 'Properties Panel' })
  }

  toggle(): Promise<void> {
    return this.page.getByRole('button', { name: 'Toggle Properties Panel' }).click()
  }

  button(name: string): Locator {
    return this.area.getByRole('button', { name }).first()
  }

  field(name: string): Locator {
    return this.area.getByRole('spinbutton', { name }).first()
  }

  /** From the library, while that is closed. */
  async add(title: string): Promise<void> {
    await this.button('Add effect').click()
    await this.area.getByTitle(`Apply ${title} effect`).first().click()
  }

  /** From a list, or from the list of one of its rows. */
  async choose(list: string, ...rows: string[]): Promise<void> {
    await this.button(list).click()
    for (const name of rows) await this.area.getByRole('option', { name, exact: true }).click()
  }

  /** Takes the control 20 px from its left edge, where a dial has no field. */
  async drag(control: Locator, pixelsDown: number): Promise<void> {
    await control.scrollIntoViewIfNeeded()
    const { x, y, width, height } = (await control.boundingBox())!
    const [startX, startY] = [x + Math.min(20, width / 2), y + height / 2]
    await this.page.mouse.move(startX, startY)
    await this.page.mouse.down()
    await this.page.mouse.move(startX, startY + pixelsDown, { steps: 4 })
    await this.page.mouse.up()
  }

  /** As a screen reader hears the tray. */
  readonly readChain = (): Promise<string> =>
    this.area
      .locator('[aria-pressed][aria-label$="."]')
      .evaluateAll(buttons => buttons.map(button => button.ariaLabel?.replace(' effect', '')).join(' '))
}
