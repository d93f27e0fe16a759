import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { openDesktop } from '../application/startApplication'

// Only there the tests have a screen of their own.
test.runIf(process.platform === 'linux').each([
  { width: 1366, height: 768 },
  { width: 1024, height: 600 },
])('on a screen of $width × $height all of the window and of its menus can be reached', async screen => {
  const desktop = await openDesktop(`${screen.width}x${screen.height}`)
  const { page } = await desktop.start()
  const titleBar = 24
  await expect
    .poll(() => page.evaluate(() => [screenX, screenY, screenX + outerWidth, screenY + outerHeight]))
    .toSatisfy(
      ([left, top, right, bottom]) =>
        left >= 0 &&
        top >= titleBar &&
        right <= screen.width &&
        bottom <= screen.height &&
        right - left > screen.width - 70 &&
        bottom - top > screen.height - 70,
    )

  for (const tab of await page.getByRole('menubar').getByRole('menuitem').all()) {
    await tab.click()
    await reachItems(page.getByRole('menu').first())
    await page.mouse.click(900, 5)
  }
})

/** Scrolls to each item as far as its menu lets a user, and opens the submenus. */
async function reachItems(menu: Locator) {
  const items = await menu.evaluate(list =>
    Array.from(list.querySelectorAll<HTMLElement>(':scope > [role^=menuitem]'), item => {
      list.scrollTop = item.offsetTop
      const { top, right, bottom, left } = item.getBoundingClientRect()
      return {
        label: item.textContent,
        isInSight: top >= 0 && left >= 0 && bottom <= innerHeight && right <= innerWidth,
        opens: item.matches('[aria-haspopup][aria-disabled=false]'),
      }
    }),
  )
  expect(items.filter(({ isInSight }) => !isInSight)).toEqual([])
  for (const [index, { opens }] of items.entries()) {
    if (!opens) continue
    const item = menu.locator(':scope > [role^=menuitem]').nth(index)
    await item.hover()
    await reachItems(item.getByRole('menu').first())
  }
}
