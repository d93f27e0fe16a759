import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** Browsers write for a moment after their tests have cleaned up: all of it lies in one folder, which goes last. */
export function setup() {
  const folder = mkdtempSync(join(tmpdir(), 'verbolo-tests-'))
  for (const name of ['TMPDIR', 'TEMP', 'TMP']) process.env[name] = folder
  return () => rmSync(folder, { recursive: true, force: true, maxRetries: 5, retryDelay: 200 })
}
