import { expect, onTestFinished, test, vi } from 'vitest'
import { registerHandler } from '../foundation/commands/commandBus'
import { openWorkspace } from '../model/project/testing/openWorkspace'
import { initializeProjectEditor } from './initializeProjectEditor'
import { useProjectStore } from './useProjectStore'

test('without an editor the user is told, and the application ends', async () => {
  const { dialogs, dispose } = openWorkspace()
  onTestFinished(dispose)
  vi.stubGlobal('AudioContext', undefined)
  const exit = registerHandler('exit', vi.fn())
  dialogs.answerNext('OK')
  await initializeProjectEditor()
  expect(dialogs.shown).toMatchObject([{ type: 'error', title: 'Unexpected Error' }])
  await expect.poll(() => exit.mock.calls).toEqual([[expect.anything(), 1]])
  expect(useProjectStore.getState().readyToRender).toBe(false)
})
