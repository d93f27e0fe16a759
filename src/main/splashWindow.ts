import { strings } from '../renderer/resources/strings'
import { MainWindow } from './MainWindow'
import { shell } from './preamble'

export const splashWindow = {
  title: strings.splashScreenTitle,
  width: 516,
  height: 380,
  resizable: false,
}

/** Shows the splash picture until the editor is ready to be used; completes then. */
export async function showSplashWindow(): Promise<void> {
  console.log('Displaying splash screen...')
  const splash = shell.createWindow(splashWindow)
  splash.onReadyToShow(() => console.log('Splash screen displayed'))
  splash.load(`${shell.pages.origin}/splash.html`).catch(error => console.error(error))

  await new Promise<void>(resolve => MainWindow.onAppReadyToInteract(resolve))
  if (!splash.isDestroyed) splash.destroy()
}
