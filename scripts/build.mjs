// Bundles the application into dist; with `--if-changed` only when its sources are newer.
import { existsSync, readdirSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { buildApplication, builtMark, root } from './bundles.mjs'

if (!process.argv.includes('--if-changed') || !isUpToDate()) {
  await buildApplication()
  writeFileSync(builtMark, '')
}

function isUpToDate() {
  if (!existsSync(builtMark)) return false
  const built = statSync(builtMark).mtimeMs
  return newest(join(root, 'src')) < built && newest(join(root, 'package-lock.json')) < built
}

function newest(path) {
  const status = statSync(path)
  if (!status.isDirectory()) return status.mtimeMs
  return readdirSync(path).reduce((time, name) => Math.max(time, newest(join(path, name))), status.mtimeMs)
}
