import { type ForkOptions, fork } from 'node:child_process'
import { basename } from 'node:path'
import { fileURLToPath } from 'node:url'

// Code that runs in a process of its own stands in a file named "….process.ts", anywhere under src/engine or
// src/services. The build makes a bundle of each, so no two may have the same name.

/** `source` is written as `new URL('./plugin.process.ts', import.meta.url)`. Its messages may hold typed arrays. */
export function startProcess(source: URL, options?: ForkOptions) {
  const { file, execArgv } = locate(source)
  // The library that runs the speech models would report its use to its makers, and it looks at this as it loads.
  const env = { ...process.env, ORT_DISABLE_TELEMETRY: '1' }
  return fork(file, { execArgv, serialization: 'advanced', env, ...options })
}

function locate(source: URL) {
  if (import.meta.url.endsWith('.js')) {
    const bundle = `${basename(source.pathname, '.ts')}.js`
    return { file: fileURLToPath(new URL(bundle, import.meta.url)), execArgv: [] }
  }
  // In a test, Node runs the sources as they are.
  const hooks = new URL('./findSources.mjs', import.meta.url).href
  return { file: fileURLToPath(source), execArgv: ['--import', hooks] }
}
