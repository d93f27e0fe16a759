import { expect, test } from 'vitest'
import { chooseFromMenu } from '../application/chooseFromMenu'
import { answerDialog } from '../application/dialogs'
import { openEditor } from './openEditor'

test('the Debug menu reaches the overlay, the page’s tools and those of the main process', async () => {
  const { application } = await openEditor(['hello 1 there 1', 'again 1'], {
    variables: { 'verbolo-production-enableDebugMode': 'true' },
  })
  const { page, desktop } = application
  const choose = (...path: string[]) => chooseFromMenu(page, 'Debug', ...path)
  for (const item of ['Show Debug Overlay', 'Section and Paragraph Times', 'TTS Data', 'Undo Stack']) {
    await choose('Debug Overlay', item)
  }
  const overlay = page.getByText('Section Times:')
  await expect
    .poll(() => overlay.textContent())
    .toMatch(
      /^FPS: \d+\.\d\nSection Times: 0, 2\nParagraph Times: 0, 2\nTTS Data: NaN, NaN\nUndos: 0 Redos: 0$/,
    )
  await choose('Testing Features', 'Stress Test')
  await expect.poll(() => overlay.textContent()).toContain('Undos: 1')
  await page.getByRole('dialog').waitFor({ state: 'detached' })

  await choose('Open Dialogs', 'Open Error Dialog from Main')
  await answerDialog(page, 'OK')
  await choose('Simulate Error/Crash', 'Simulate Unhandled Promise Rejection in Renderer')
  await answerDialog(page, 'OK')
  await choose('Set Settings', 'Reset All Settings')
  await overlay.waitFor({ state: 'detached' })
  await expect.poll(() => desktop.readSettings().showDebugOverlay).toBe(false)
})
