import { execFile, spawn } from 'node:child_process'

/** Runs a program to its end and gives what it wrote. Arguments never pass through a command shell. */
export function runProgram(
  program: string,
  args: string[],
  environment: NodeJS.ProcessEnv = {},
): Promise<string> {
  return new Promise((resolve, reject) => {
    const options = { env: { ...process.env, ...environment }, windowsHide: true }
    execFile(program, args, options, (error, output) => (error ? reject(error) : resolve(output)))
  })
}

/** A program that opens something may run as long as that stays open; one that can't ends soon. */
const longestWaitForFailure = 2000

/** Completes when the program has been asked, and fails when it declines. */
export function startProgram(program: string, args: string[]): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, { detached: true, stdio: 'ignore', windowsHide: true })
    const timer = setTimeout(resolve, longestWaitForFailure)
    child.once('error', reject)
    child.once('exit', code => {
      clearTimeout(timer)
      if (code) reject(new Error(`${program} failed with code ${code}.`))
      else resolve()
    })
    child.unref()
  })
}
