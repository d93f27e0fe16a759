import { getFileVersion } from '../system/fileVersion'
import { runProgram } from '../system/runProgram'

/** Name, version and place of a browser that may be unable to tell them itself. */
export async function describeBrowser(program: string): Promise<string> {
  const version = await (process.platform === 'win32'
    ? getFileVersion(program)
    : runProgram(program, ['--version']).catch(() => undefined))
  return version ? `${version.trim()} (${program})` : program
}
