/** A key as the page reports it. */
export interface PressedKey {
  key: string
  code: string
  control: boolean
  alt: boolean
  shift: boolean
  meta: boolean
}

const keyNames: Record<string, string> = {
  comma: ',',
  del: 'delete',
  down: 'arrowdown',
  esc: 'escape',
  left: 'arrowleft',
  minus: '-',
  period: '.',
  plus: '+',
  return: 'enter',
  right: 'arrowright',
  slash: '/',
  space: ' ',
  up: 'arrowup',
}

function split(accelerator: string) {
  const parts = accelerator.split('+')
  // A plus sign at the end is the key itself.
  const name = parts.pop() || parts.pop() || '+'
  return { name, parts }
}

/** What a menu shows for `CmdOrCtrl+DELETE`: "Ctrl+Del". */
export function formatAccelerator(accelerator: string): string {
  const { name, parts } = split(accelerator.replace(/^(CmdOr|CommandOr)/, ''))
  const known = keyNames[name.toLowerCase()] ?? ''
  const key = /^\S$/.test(known) ? known : name.charAt(0).toUpperCase() + name.slice(1).toLowerCase()
  return [...parts, key === 'Delete' ? 'Del' : key].join('+')
}

/** Whether the key is the one of an accelerator such as `CmdOrCtrl+Shift+S`. */
export function matchesAccelerator(accelerator: string, pressed: PressedKey): boolean {
  const { name, parts } = split(accelerator.toLowerCase())
  const modifiers = new Set(
    parts.map(part => (part === 'cmdorctrl' || part === 'commandorcontrol' ? mainModifier : part)),
  )
  const has = (...names: string[]) => names.some(one => modifiers.has(one))
  return (
    has('ctrl', 'control') === pressed.control &&
    has('alt', 'option') === pressed.alt &&
    (has('shift') === pressed.shift || typesMark(name, pressed)) &&
    has('cmd', 'command', 'meta', 'super') === pressed.meta &&
    getKeys(pressed).includes(keyNames[name] ?? name)
  )
}

/** A German keyboard has "/" above the 7, where it needs Shift. */
const typesMark = (name: string, { key }: PressedKey) =>
  /^[!-/:-@[-`{-~]$/.test(key) && (keyNames[name] ?? name) === key

const mainModifier = process.platform === 'darwin' ? 'cmd' : 'ctrl'

/** Shift and Alt change what a key writes, and other alphabets have none of the letters: its place then counts too. */
function getKeys({ key, code, shift, alt }: PressedKey): string[] {
  const isPlain = /^[\x21-\x7e]$/.test(key) && !shift && !alt
  const byPlace = /^(?:Key|Digit)(.)$/.exec(code)?.[1] ?? placeNames[code]
  return [key.toLowerCase(), ...(isPlain || !byPlace ? [] : [byPlace.toLowerCase()])]
}

const placeNames: Record<string, string> = { Comma: ',', Equal: '=', Minus: '-', Period: '.', Slash: '/' }
