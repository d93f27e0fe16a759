export interface HotkeySpec {
  /** A letter, digit or punctuation character, or a key name such as "del", "space" or "up". */
  readonly key: string
  /** Ctrl */
  readonly modifier?: boolean
  readonly alt?: boolean
  readonly shift?: boolean
}

interface HotkeyProperties {
  readonly keys: readonly string[]
  readonly accelerator: string
}

/** Menus show one key only, so the accelerator comes from the first hotkey. */
export function createHotkeyProperties(first: HotkeySpec, ...others: HotkeySpec[]): HotkeyProperties {
  return { keys: [first, ...others].map(toKey), accelerator: toAccelerator(first) }
}

/** The form in which keys are bound in the page: "mod+shift+z". */
export function toKey({ key, modifier, alt, shift }: HotkeySpec): string {
  return `${modifier ? 'mod+' : ''}${alt ? 'alt+' : ''}${shift ? 'shift+' : ''}${key.toLowerCase()}`
}

/** The form in which menus carry keys: "CmdOrCtrl+Shift+Z". */
export function toAccelerator({ key, modifier, alt, shift }: HotkeySpec): string {
  const name = keyNameToAcceleratorName(key).toUpperCase()
  return `${modifier ? 'CmdOrCtrl+' : ''}${alt ? 'Alt+' : ''}${shift ? 'Shift+' : ''}${name}`
}

export function keyNameToAcceleratorName(keyName: string): string {
  return keyName.toLowerCase() === 'del' ? 'delete' : keyName
}

/** What tooltips show: "Ctrl + Shift + Z". */
export function formatHotKey(key: string): string {
  return key
    .split('+')
    .map(piece => (piece === 'mod' ? 'Ctrl' : piece.charAt(0).toUpperCase() + piece.slice(1)))
    .join(' + ')
}
