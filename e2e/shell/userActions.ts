import { execFile } from 'node:child_process'
import { setTimeout } from 'node:timers/promises'
import { promisify } from 'node:util'
import { expect, vi } from 'vitest'

// Never synchronous: this process answers the pages that the keys go to.
const run = (...args: string[]) => promisify(execFile)('xdotool', args, { timeout: 5000 })

/** Presses keys, as a user would, in the window that has the keyboard. */
export const press = (...keys: string[]) => run('key', '--delay', '30', ...keys)

export const type = (text: string) => run('type', '--delay', '10', text)

/** Waits until the window with this title has the keyboard, and presses keys in it. */
export async function pressIn(title: string, ...keys: string[]) {
  const getTitle = async () => (await run('getactivewindow', 'getwindowname')).stdout.trim()
  await vi.waitFor(async () => expect(await getTitle()).toBe(title), { timeout: 8000 })
  // In the moments around a page's first frame a key can still get lost, which a user would press again.
  await setTimeout(200)
  if (keys.length) await press(...keys)
}

/** Chooses another window, as a click into it would. */
export const activate = (title: string) => run('search', '--name', `^${title}$`, 'windowactivate')

export const minimize = (title: string) => run('search', '--name', `^${title}$`, 'windowminimize')

export const resize = (title: string, width: number, height: number) =>
  run('search', '--name', `^${title}$`, 'windowsize', `${width}`, `${height}`)
