import { expect, test, vi } from 'vitest'
import { handleLinkClick } from './handleLinkClick'

const plainClick = { metaKey: false, altKey: false, ctrlKey: false, shiftKey: false, button: 0 }

test.each([
  ['a plain click', {}, false, true],
  ['a click with Ctrl', { ctrlKey: true }, false, false],
  ['a middle click', { button: 1 }, false, false],
  ['a link to a new tab', {}, true, false],
])('%s', (_, difference, openLinkInNewTab, isOurs) => {
  const click = { ...plainClick, ...difference, preventDefault: vi.fn() }
  const onClick = vi.fn()
  handleLinkClick(click, onClick, openLinkInNewTab)
  expect(onClick).toHaveBeenCalledTimes(isOurs ? 1 : 0)
  expect(click.preventDefault).toHaveBeenCalledTimes(isOurs ? 1 : 0)
})
