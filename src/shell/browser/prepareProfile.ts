import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** A window shows the browser's own colour until its page has drawn: it should be as dark as what follows. */
export function prepareProfile(folder: string) {
  const file = join(folder, 'Default', 'Preferences')
  if (existsSync(file)) return
  mkdirSync(join(folder, 'Default'), { recursive: true })
  const dark = 2
  const preferences = {
    browser: { theme: { color_scheme: dark } },
    // Not the colours of the desktop.
    extensions: { theme: { system_theme: 0 } },
  }
  writeFileSync(file, JSON.stringify(preferences))
}

/** On Linux the very first colour comes from the desktop's toolkit. */
export const darkEnvironment = { GTK_THEME: 'Adwaita:dark' }
