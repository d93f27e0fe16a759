import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { expect, test } from 'vitest'
import { hasXdotool } from '../../src/shell/testing/machine'
import { openEditor } from './openEditor'
import { spoken } from './saveProject'

/** By their places, whatever they type. */
const keyCodes: Record<string, string> = {
  A: '38',
  C: '54',
  V: '55',
  Comma: '59',
  Digit7: '16',
  NumpadHome: '79',
  NumpadDelete: '91',
  NumpadEnd: '87',
  NumpadEnter: '104',
}

test.runIf(hasXdotool)('text and shortcuts can be typed on keyboards of other countries', async () => {
  const window = await openEditor([spoken('one two three')])
  const { desktop } = window.application
  const title = window.page.getByLabel('Title of scene 1')

  const rows = [
    {
      layout: 'ru',
      begin: () => title.click(),
      keys: 'ctrl+A A ctrl+A ctrl+C End ctrl+V',
      read: () => title.inputValue(),
      expected: 'фф',
    },
    {
      layout: 'fr',
      begin: () => window.select('two'),
      // The full stop: it inserts silence.
      keys: 'ctrl+shift+Comma',
      read: window.readText,
      expected: 'one two … three',
    },
    {
      layout: 'de',
      begin: () => window.select('two'),
      // The slash
      keys: 'ctrl+shift+Digit7',
      read: async () => desktop.readSettings().playMode,
      expected: 'stopAtSelectionEnd',
    },
    {
      layout: 'us',
      begin: async () => {
        await window.word('one').dblclick()
        await window.button('Done Scripting').waitFor()
      },
      keys: 'NumpadHome NumpadDelete NumpadEnd NumpadEnter C',
      read: window.readText,
      expected: 'ne two … three c',
    },
  ]
  for (const { layout, begin, keys, read, expected } of rows) {
    await promisify(execFile)('setxkbmap', [layout], { env: desktop.variables })
    await begin()
    const pressed = keys.replace(/\b[A-Z]\w*/g, name => keyCodes[name] ?? name)
    await desktop.xdotool('key', '--delay', '30', ...pressed.split(' '))
    await expect.poll(async () => read(), { message: layout }).toBe(expected)
  }
})
