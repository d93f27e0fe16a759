import { registerHandler } from '../../renderer/foundation/commands/commandBus'
import { sleep } from '../../renderer/foundation/tasks/scheduling'
import { palette } from '../../renderer/resources/palette'
import { strings } from '../../renderer/resources/strings'
import type { ShellWindow } from '../../shell/Shell'
import { shell } from '../preamble'
import { MainWindow } from '../window/MainWindow'

/** Milliseconds. A picture that goes as soon as it comes only flickers, and making its window holds the editor up. */
const PATIENCE = 1200

const splashWindow = {
  title: strings.splashScreenTitle,
  width: 516,
  height: 380,
  resizable: false,
  show: false,
  backgroundColor: palette.mainWindowBackground,
}

/** Shows the splash picture until the editor is ready to be used or has something to ask; completes then. */
export async function showSplashWindow(): Promise<void> {
  const ready = new Promise<void>(resolve => {
    MainWindow.onAppReadyToInteract(resolve)
    // Both stand in the middle of the screen, where the picture would hide the dialog.
    registerHandler('setBlockingModal', () => resolve())
  })
  const isReady = await Promise.race([ready.then(() => true), sleep(PATIENCE)])
  if (isReady) return
  console.log('Displaying splash screen...')
  const splash = shell.createWindow(splashWindow)
  showPicture(splash).catch(
    error => splash.isDestroyed || console.error('The splash page did not load', error),
  )

  await ready
  if (!splash.isDestroyed) splash.destroy()
}

/** Until its picture is there, the window would be empty, and the editor may well be ready first. */
async function showPicture(splash: ShellWindow) {
  await splash.load(`${shell.pages.origin}/splash.html`)
  if (splash.isDestroyed) return
  await splash.show()
  console.log('Splash screen displayed')
}
