import { dirname, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { runProgram, startProgram } from './runProgram'

/** Hands an address to the program that the user has chosen for it. */
export async function openExternal(address: string) {
  // Parsed, so that nothing can pass for an option of the opener.
  await open(new URL(address).href)
}

export async function openPath(path: string) {
  await open(resolve(path))
}

export async function showItemInFolder(path: string) {
  const item = resolve(path)
  if (process.platform === 'darwin') return startProgram('open', ['-R', item])
  // Its exit code tells nothing, and it takes the path only in one piece with the switch.
  if (process.platform === 'win32') return startProgram('explorer.exe', [`/select,${item}`]).catch(() => {})
  const service = ['--session', '--dest=org.freedesktop.FileManager1', '--type=method_call', '--print-reply']
  const call = ['/org/freedesktop/FileManager1', 'org.freedesktop.FileManager1.ShowItems']
  const files = `array:string:${pathToFileURL(item).href.replaceAll(',', '%2C')}`
  // Not every file manager can point at a file.
  await runProgram('dbus-send', [...service, ...call, files, 'string:']).catch(() => open(dirname(item)))
}

function open(target: string) {
  if (process.platform === 'darwin') return startProgram('open', [target])
  if (process.platform === 'win32')
    return startProgram('rundll32.exe', ['url.dll,FileProtocolHandler', target])
  return startProgram('xdg-open', [target])
}
