import { setTimeout } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { dropFile } from '../../e2e/application/dropFile'
import type { Random } from '../../src/engine/testing/random'

export const controls =
  ':is(button, input, textarea, [role=button], [role=option], [role=tab], [role=slider], [role=switch], [role=radio], [role=checkbox], .menu .item:not(.disabled))'

/** For how long after a deed somebody expects controls to appear. */
const LONGEST_LOOK = 1200

interface Target {
  name: string
  x: number
  y: number
}

/** Mouse and keyboard in the main window. They reach only what is in view, uncovered and enabled. */
export class Hands {
  private readonly page: Page
  private readonly random: Random
  private readonly note: (deed: string) => void
  private lastDeed = 0

  constructor(page: Page, random: Random, note: (deed: string) => void) {
    this.page = page
    this.random = random
    this.note = deed => {
      this.lastDeed = Date.now()
      note(deed)
    }
  }

  /** Any of those that fit, often twice. False when there is none. */
  async click(selector: string, name = /./, button: 'left' | 'right' = 'left'): Promise<boolean> {
    const target = await this.lookFor(selector, name)
    if (!target) return false
    const clickCount = button === 'left' && this.random.below(4) === 0 ? 2 : 1
    this.note(`${button} click${clickCount > 1 ? ' twice' : ''}: ${target.name}`)
    await this.page.mouse.click(target.x, target.y, { button, clickCount })
    return true
  }

  /** Each only once, and only if it is there already. */
  async clickIfThere(selector: string, name: RegExp): Promise<boolean> {
    const target = (await this.listTargets(selector)).find(target => name.test(target.name))
    if (!target) return false
    this.note(`click: ${target.name}`)
    await this.page.mouse.click(target.x, target.y)
    return true
  }

  /** From the menu bar; where the path ends at a submenu, any of its items that isn't to be avoided. */
  async chooseFromMenu(path: string[], avoided?: RegExp): Promise<boolean> {
    const [tab, ...labels] = path
    let item = await this.lookFor('[role=menubar] > * > *', new RegExp(`^${tab}`))
    if (!item) return false
    await this.page.mouse.click(item.x, item.y)
    const chosen = [tab]
    for (let depth = 1; ; depth++) {
      this.lastDeed = Date.now()
      const label = labels.shift()
      const name = new RegExp(label ? `^${label}` : `^(?!${avoided?.source ?? '$'})`)
      item = await this.lookFor(`${'[role=menu] '.repeat(depth)}> [role^=menuitem]`, name)
      if (!item) break
      chosen.push(item.name)
      const opensMenu = item.name.endsWith('›')
      if (!opensMenu) this.note(`menu: ${chosen.join(' ')}`)
      await this.page.mouse.click(item.x, item.y)
      if (!opensMenu) return true
    }
    await this.clickIfThere('[role=menubar] > *:has([role=menu])', /./)
    return false
  }

  /** Lets go wherever it is by then; `meanwhile` happens with the button held. */
  async drag(selector: string, meanwhile: () => Promise<unknown>): Promise<boolean> {
    const { page, random } = this
    const target = await this.lookFor(selector, /./)
    if (!target) return false
    const [x, y] = [target.x + random.below(400) - 200, target.y + random.below(200) - 100]
    this.note(`drag: ${target.name} to ${Math.round(x)}, ${Math.round(y)}`)
    await page.mouse.move(target.x, target.y)
    await page.mouse.down()
    await page.mouse.move((x + target.x) / 2, (y + target.y) / 2, { steps: 2 })
    await meanwhile()
    await page.mouse.move(x, y, { steps: 2 })
    await page.mouse.up()
    return true
  }

  async press(key: string): Promise<boolean> {
    this.note(`key: ${key}`)
    await this.page.keyboard.press(key)
    return true
  }

  async type(text: string): Promise<boolean> {
    this.note(`type: ${JSON.stringify(text)}`)
    await this.page.keyboard.type(text)
    return true
  }

  async drop(file: string): Promise<boolean> {
    this.note(`drop: ${file}`)
    await dropFile(this.page, file)
    return true
  }

  private async lookFor(selector: string, name: RegExp): Promise<Target | undefined> {
    for (; ; await setTimeout(40)) {
      const targets = (await this.listTargets(selector)).filter(target => name.test(target.name))
      if (targets.length > 0) return this.random.pick(targets)
      if (Date.now() > this.lastDeed + LONGEST_LOOK) return undefined
    }
  }

  private listTargets(selector: string): Promise<Target[]> {
    return this.page.locator(selector).evaluateAll(
      (elements, share) =>
        elements.flatMap(element => {
          if (!element.isConnected) return []
          const { left, top, width, height } = element.getBoundingClientRect()
          const [x, y] = [left + width * share, top + height / 2]
          const uppermost = (element.getRootNode() as Document).elementFromPoint(x, y)
          if (!element.contains(uppermost) || element.matches(':disabled, [aria-disabled=true]')) return []
          const text =
            element.ariaLabel ||
            element.getAttribute('placeholder') ||
            element.textContent ||
            element.getAttribute('title') ||
            element.tagName
          return [{ name: text.slice(0, 60) + (element.ariaHasPopup === 'menu' ? '›' : ''), x, y }]
        }),
      0.2 + 0.6 * this.random.next(),
    )
  }
}
