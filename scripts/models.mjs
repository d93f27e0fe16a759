// The part of the setup step that gets the models for speech. Verbolo starts without them, so nothing here is fatal.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import http from 'node:http'
import { dirname } from 'node:path'
import {
  chooseVoiceModel,
  chooseWhisper,
  findAcousticModel,
  findRoughRecognizer,
  findVoiceModel,
  findWhisper,
  getFetchedAcousticModel,
} from '../src/services/recognition/models/installedModels.ts'

/** The natural voices aren't needed for a first window, so only who asks for them waits for them. */
export async function setUpVoices() {
  const { name, folder } = chooseVoiceModel() ?? {}
  if (!folder || findVoiceModel()) return true
  await import('../src/engine/node/programs/findSources.mjs')
  http.setGlobalProxyFromEnv?.()
  const failure = name
    ? await attempt('The model of the natural voices', async showProgress => {
        const source = '../src/services/generativeAudio/synthesizers/kokoro/fetchKokoro.ts'
        const { fetchKokoro } = await import(source)
        await fetchKokoro(name, folder, showProgress)
      })
    : `There is no model of voices in ${folder}.`
  if (failure) console.error(failure)
  return !failure
}

/**
 * Gets what is missing, and tells whether nothing is. Unless `again` is set, it asks only once for each choice of a
 * model, and notes that in `noteFile`. `installPackages` tries the system's packages.
 */
export async function setUpModels({ noteFile, again, installPackages }) {
  const whisper = chooseWhisper()
  const isComplete = () => Boolean(findAcousticModel() && (whisper ? findWhisper() : findRoughRecognizer()))
  const choice = whisper?.name ?? whisper?.folder ?? 'none'
  if (isComplete() || (!again && readNote(noteFile) === choice)) return isComplete()

  await import('../src/engine/node/programs/findSources.mjs')
  http.setGlobalProxyFromEnv?.()
  const whisperFailure = whisper && !findWhisper() && (await getWhisper(whisper))
  const needsRough = !findWhisper() && !findRoughRecognizer()
  if (needsRough || !findAcousticModel()) {
    installPackages([...(needsRough ? ['pocketsphinx'] : []), 'pocketsphinx-en-us'])
  }
  const acousticFailure = !findAcousticModel() && (await getAcousticModel())

  const failure = [whisperFailure, acousticFailure].filter(Boolean).join(' ')
  if (failure) console.error(`${failure} ${describeWhatWorks()} "npm run models" tries again.`)
  mkdirSync(dirname(noteFile), { recursive: true })
  writeFileSync(noteFile, choice)
  return isComplete()
}

function describeWhatWorks() {
  const hasRough = findAcousticModel() && findRoughRecognizer()
  if (hasRough) return 'English is recognized roughly until then.'
  const hint =
    process.platform === 'linux'
      ? ' (the packages pocketsphinx and pocketsphinx-en-us would do for English)'
      : ''
  return `No speech is recognized until then${hint}.`
}

function getWhisper({ name, folder }) {
  if (!name) return `There is no speech model in ${folder}.`
  return attempt(`The speech model ${name}`, async showProgress => {
    // The library that tries the model would report its use to its makers, and it looks at this as it loads.
    process.env.ORT_DISABLE_TELEMETRY = '1'
    const { fetchWhisper } = await import('../src/services/recognition/models/fetchWhisper.ts')
    await fetchWhisper(name, folder, showProgress)
  })
}

function getAcousticModel() {
  return attempt("The aligner's model", async showProgress => {
    const { fetchAcousticModel } = await import('../src/services/recognition/models/fetchAcousticModel.ts')
    await fetchAcousticModel(getFetchedAcousticModel(), showProgress)
  })
}

/** Gives a sentence when it has failed. */
async function attempt(what, download) {
  let shown = ''
  const showProgress = (bytes, total) => {
    const megabytes = count => Math.round(count / 1e6)
    const bar = '#'.repeat(Math.floor((20 * bytes) / total)).padEnd(20, '.')
    const line = process.stderr.isTTY
      ? `\r\x1b[K${what} [${bar}] ${megabytes(bytes)} of ${megabytes(total)} MB`
      : `${what} is being fetched…`
    if (line !== shown) process.stderr.write(line)
    shown = line
  }
  try {
    await download(showProgress)
    return undefined
  } catch (error) {
    const { describeDownloadFailure } = await import('../src/services/recognition/models/download.ts')
    return `${what} could not be fetched (${describeDownloadFailure(error)}).`
  } finally {
    if (shown) process.stderr.write('\n')
  }
}

function readNote(file) {
  try {
    return readFileSync(file, 'utf8')
  } catch {
    return undefined
  }
}
