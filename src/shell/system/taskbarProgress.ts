import { runProgram } from './runProgram'

const pauseBetweenUpdates = 500

/** Shows progress on the application's icon in the docks that read it; other systems have no way in from here. */
export function createTaskbarProgress(entry: string): (value: number) => void {
  let wanted = -1
  let timer: NodeJS.Timeout | undefined
  const send = () => {
    timer = undefined
    const progress = `{'progress': <${Math.min(Math.max(wanted, 0), 1).toFixed(3)}>, 'progress-visible': <${wanted >= 0}>}`
    const signal = ['--object-path', '/', '--signal', 'com.canonical.Unity.LauncherEntry.Update']
    runProgram('gdbus', ['emit', '--session', ...signal, `'application://${entry}.desktop'`, progress]).catch(
      () => {},
    )
  }
  return value => {
    wanted = value
    if (process.platform !== 'linux' || timer) return
    timer = setTimeout(send, pauseBetweenUpdates).unref()
  }
}
