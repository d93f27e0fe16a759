import type { Page } from 'playwright-core'

/** Clicks its way through the menu bar, from the name of a menu down to an item. */
export async function chooseFromMenu(page: Page, menu: string, ...path: string[]): Promise<void> {
  await page.getByRole('menubar').getByText(menu, { exact: true }).click()
  const find = (label: string) => page.getByRole('menu').getByText(label, { exact: true })
  for (const label of path.slice(0, -1)) await find(label).hover()
  await find(path.at(-1)!).click()
}
