import { type ChildProcess, spawn } from 'node:child_process'

/** Gives the tests a display with a window manager where the machine has none. */
export async function setup() {
  if (process.platform !== 'linux' || process.env.DISPLAY) return undefined
  const server = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1600x1000x24', '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  })
  process.env.DISPLAY = `:${await firstLine(server)}`
  const manager = spawn('openbox', { stdio: 'ignore' })
  return () => {
    manager.kill()
    server.kill()
  }
}

/** The server chooses a free display and writes its number once it's ready. */
function firstLine(server: ChildProcess) {
  return new Promise<string>((resolve, reject) => {
    server.once('error', reject)
    server.once('exit', code => reject(new Error(`Xvfb ended with code ${code}`)))
    server.stdio[3]!.once('data', data => resolve(String(data).trim()))
  })
}
