// Brings a fresh clone to the point where everything else runs. Plain Node without dependencies, because it runs
// before any of them is installed, on whatever Node the machine has.
import { spawnSync } from 'node:child_process'
import { accessSync, constants, existsSync, readFileSync } from 'node:fs'
import { delimiter, dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = dirname(dirname(fileURLToPath(import.meta.url)))

installPackages()
if (process.platform === 'linux') installPrograms()

function installPackages() {
  if (packagesAreInstalled()) return
  console.log('Installing the packages…')
  const npm = process.env.npm_execpath
  const result = npm
    ? spawnSync(process.execPath, [npm, 'ci', '--no-audit', '--no-fund'], { cwd: root, stdio: 'inherit' })
    : spawnSync('npm ci --no-audit --no-fund', { cwd: root, stdio: 'inherit', shell: true })
  if (result.status !== 0) process.exit(result.status ?? 1)
}

function packagesAreInstalled() {
  const installed = readPackages(join(root, 'node_modules', '.package-lock.json'))
  if (!installed) return false
  const wanted = Object.entries(readPackages(join(root, 'package-lock.json')) ?? {})
  // The root itself has an empty path; optional packages are often those of another system.
  return wanted.every(
    ([path, entry]) => !path || entry.optional || installed[path]?.version === entry.version,
  )
}

function readPackages(file) {
  return existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')).packages : undefined
}

function installPrograms() {
  const missing = []
  const browsers = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge']
  if (!process.env.VERBOLO_BROWSER && !browsers.some(isOnPath)) missing.push('chromium')
  if (!process.env.VERBOLO_FFMPEG && !isOnPath('ffmpeg')) missing.push('ffmpeg')
  if (process.argv.includes('--tests')) {
    // Some tests press keys, which must not reach the windows of whoever sits at this machine.
    if (!isOnPath('Xvfb')) missing.push('xvfb')
    if (!isOnPath('openbox')) missing.push('openbox')
    if (!isOnPath('xdotool')) missing.push('xdotool')
  }
  if (!missing.length) return

  const install = `apt-get install --yes --no-install-recommends ${missing.join(' ')}`
  const asRoot = mayInstall()
  if (asRoot) {
    console.log(`Installing ${missing.join(', ')}…`)
    const environment = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
    const command = `${asRoot} apt-get update --quiet=2 && ${asRoot} ${install} --quiet=2`
    if (spawnSync(command, { shell: true, stdio: 'inherit', env: environment }).status === 0) return
  }
  console.error(`Verbolo needs ${missing.join(', ')}. Please install: sudo ${install}`)
  process.exit(1)
}

/** What to put before a command that changes the system; undefined where the user may not. */
function mayInstall() {
  if (!isOnPath('apt-get')) return undefined
  if (process.getuid?.() === 0) return 'env'
  return isOnPath('sudo') && spawnSync('sudo', ['-n', 'true']).status === 0 ? 'sudo -E' : undefined
}

function isOnPath(program) {
  return (process.env.PATH ?? '').split(delimiter).some(folder => {
    try {
      accessSync(join(folder, program), constants.X_OK)
      return true
    } catch {
      return false
    }
  })
}
