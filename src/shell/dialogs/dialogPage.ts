import { randomBytes } from 'node:crypto'
import { escapeMarkup } from '../escapeMarkup'
import { showContextMenu } from '../menus/showContextMenu'
import { writeTextMenu } from '../menus/showTextMenu'
import { guardFromBrowser } from '../page/guardFromBrowser'
import type { ShellAppearance } from '../Shell'
import { drawLists } from './drawLists'

declare global {
  interface Window {
    /** Of a dialog's window, which then closes. */
    giveAnswer?: (answer: string) => Promise<void>
  }
}

export interface DialogPage {
  title: string
  style: string
  /** A function whose text runs in the dialog's window, with `facts`. */
  // biome-ignore lint/suspicious/noExplicitAny: each dialog has its own facts
  script: (facts: any) => void
  facts: unknown
}

/** The whole document of a dialog's window, with its headers. The window gets its title when it can be answered. */
export function renderDialogPage({ title, style, script, facts }: DialogPage, look: ShellAppearance) {
  const nonce = randomBytes(16).toString('base64')
  const policy = [
    "default-src 'none'",
    `script-src 'nonce-${nonce}'`,
    `style-src 'nonce-${nonce}'`,
    "font-src 'self'",
    "img-src 'self'",
    "connect-src 'self'",
  ]
  const body = `<!doctype html>
<meta charset="utf-8">
<style nonce="${nonce}">${renderFonts(look)}${renderCommonStyle(look)}${style}</style>
<body>
<script nonce="${nonce}">(${repeatLostRequests})();(${loadUntilPainted})();(${answerOnRelease})();(${guardFromBrowser})();(${guardAnswers})(${writeTextMenu(look)});(${drawLists})(${showContextMenu}, ${JSON.stringify(look)})</script>
<script nonce="${nonce}">(${script})(${JSON.stringify(facts).replaceAll('<', '\\u003c')})</script>
<title>${escapeMarkup(title)}</title>`
  const headers = { 'content-type': 'text/html; charset=utf-8', 'content-security-policy': policy.join('; ') }
  return { headers, body }
}

/* The texts of these functions run in the dialog's window: they can use nothing from outside their own bodies. */

/** While the system joins or leaves a network, the browser gives up requests, even those to this machine. */
function repeatLostRequests() {
  const { fetch } = window
  const ask = (triesLeft: number, ...request: Parameters<typeof fetch>): Promise<Response> =>
    fetch(...request).catch(error => {
      if (!triesLeft) throw error
      return ask(triesLeft - 1, ...request)
    })
  window.fetch = (...request) => ask(10, ...request)
}

/**
 * Before a page is painted, Escape passes it by, and the browser stops the load. So the load lasts until then: stopping
 * it cancels the dialog.
 */
function loadUntilPainted() {
  const unanswered = new Image()
  unanswered.src = `${location.pathname}/painted`
  const finish = () => {
    unanswered.src = ''
  }
  new PerformanceObserver(finish).observe({ type: 'paint', buffered: true })
}

/**
 * Nobody would hear that a key comes up after it has closed the window. The browser would then take its next press, in
 * the window behind, for a repeat, which answers nothing.
 */
function answerOnRelease() {
  let isKeyDown = false
  const turns = ['keydown', 'keyup', 'blur']
  const follow = ({ type }: Event) => {
    isKeyDown = type === 'keydown'
  }
  for (const type of turns) addEventListener(type, follow, true)
  const waitForTurn = () =>
    new Promise<void>(resolve => {
      const finish = (event: Event) => (event instanceof KeyboardEvent && event.repeat) || resolve()
      for (const type of turns) addEventListener(type, finish, true)
    })
  window.giveAnswer = async answer => {
    if (isKeyDown) await waitForTurn()
    await fetch(`${location.pathname}/answer`, { method: 'POST', body: answer })
  }
}

function guardAnswers(showTextMenu: (event: MouseEvent) => void) {
  // A key that is held was meant for what came before: it must not answer a question that nobody has read.
  addEventListener(
    'keydown',
    event => {
      const answers =
        /^(Enter|Escape)$/.test(event.key) || (event.key === ' ' && event.target instanceof HTMLButtonElement)
      if (!event.repeat || !answers) return
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    true,
  )
  addEventListener('contextmenu', event => event.target instanceof HTMLInputElement && showTextMenu(event))
}

const renderFonts = ({ fontFaces }: ShellAppearance) =>
  fontFaces
    .map(({ family, weight = 'normal' }, index) => {
      const source = `url('/.shell/fonts/${index}')`
      return `@font-face { font-family: '${family}'; font-weight: ${weight}; src: ${source} }\n`
    })
    .join('')

const renderCommonStyle = (look: ShellAppearance) => `
:root { color-scheme: dark; accent-color: ${look.accent}; --accent: ${look.accent}; --accent-text: ${look.accentText}; --raised: ${look.raised}; --dimmed: ${look.dimmed} }
* { box-sizing: border-box }
html, body { margin: 0; height: 100% }
body {
  display: flex; flex-direction: column; background: ${look.background}; color: ${look.text};
  font: 14px/1.45 ${look.font}; cursor: default; user-select: none; overflow: hidden;
}
.buttons { display: flex; justify-content: flex-end; gap: 8px; flex-wrap: wrap }
button {
  min-width: 84px; height: 32px; padding: 0 16px; border: 1px solid rgb(255 255 255 / 0.16); border-radius: 6px;
  background: ${look.raised}; color: ${look.text}; font: inherit; white-space: nowrap;
}
button:hover:enabled { border-color: rgb(255 255 255 / 0.34) }
button:active:enabled { filter: brightness(0.9) }
button:disabled { background: none; color: ${look.dimmed} }
button.default:enabled { background: ${look.accent}; border-color: transparent; color: ${look.accentText} }
button:focus-visible, input:focus-visible, select:focus-visible { outline: 2px solid ${look.accent}; outline-offset: 2px }
.dimmed { color: ${look.dimmed} }
`
