// The setup step loads this file as it is, so it imports only from Node.
import { accessSync, constants, readFileSync, realpathSync, statSync } from 'node:fs'
import { basename, delimiter, join } from 'node:path'

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge']

/** The Chromium, Chrome or Edge of this machine. */
export function findBrowser(): string {
  const onPath = (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap(folder => names.map(name => join(folder, name)))
  const found = [...getUsualPlaces(), ...onPath].find(path => isExecutable(path) && !isSnap(path))
  if (!found) throw new Error('No Chromium, Chrome or Edge was found. Please install one of them.')
  return found
}

function getUsualPlaces(): string[] {
  const { ProgramFiles, 'ProgramFiles(x86)': olderProgramFiles, LOCALAPPDATA, HOME = '' } = process.env
  if (process.platform === 'win32') {
    const folders = [ProgramFiles, olderProgramFiles, LOCALAPPDATA].filter(folder => folder !== undefined)
    const programs = [
      'Google/Chrome/Application/chrome.exe',
      'Chromium/Application/chrome.exe',
      'Microsoft/Edge/Application/msedge.exe',
    ]
    return programs.flatMap(program => folders.map(folder => join(folder, program)))
  }
  if (process.platform === 'darwin') {
    return ['Google Chrome', 'Chromium', 'Microsoft Edge'].flatMap(name =>
      ['/Applications', join(HOME, 'Applications')].map(
        folder => `${folder}/${name}.app/Contents/MacOS/${name}`,
      ),
    )
  }
  return []
}

function isExecutable(path: string): boolean {
  try {
    accessSync(path, constants.X_OK)
    return true
  } catch {
    return false
  }
}

/** Snaps may not write into hidden folders, where our files are. Ubuntu's chromium-browser is a script that calls one. */
function isSnap(path: string): boolean {
  const program = realpathSync(path)
  if (basename(program) === 'snap') return true
  return statSync(program).size < 20_000 && readFileSync(program, 'utf8').includes('/snap/bin/')
}
