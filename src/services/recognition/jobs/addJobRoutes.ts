import { rm } from 'node:fs/promises'
import {
  ALIGNMENT_JOB_LABEL,
  builtInCaptionBase as base,
  type CreatedJob,
  captionPaths,
  chunkFields,
  directUploadFields,
  type NewJob,
  type Upload,
  type UploadCompletion,
} from '../../../protocols/captionService'
import { type ReceivedFile, readJson, receiveForm } from '../../frame/bodies'
import { Refusal } from '../../frame/Refusal'
import type { Routes } from '../../frame/Service'
import type { WithChain } from '../shareChain'
import { asJobWord } from '../wireWords'
import { Jobs } from './Jobs'
import { readTextGrid } from './readTextGrid'
import { Uploads, type WholeUpload } from './Uploads'

const MOST_BYTES_OF_CHUNK = 12_000_000
const MOST_BYTES_OF_DIRECT_UPLOAD = 200_000_000

const removeFile = ({ path }: ReceivedFile) => rm(path, { force: true })

/** Sound is uploaded, in chunks or at once, and becomes a job. Its status is polled until its words can be fetched. */
export function addJobRoutes(routes: Routes, workFolder: string, withChain: WithChain) {
  const uploads = new Uploads(workFolder)
  const jobs = new Jobs()
  const describe = (id: string): Upload => ({ externalUploadId: id, storageFileLocation: id })

  /** With a text behind the sound it is an alignment. */
  function startJob(taken: readonly WholeUpload[], language: string): CreatedJob {
    const [sound, text] = taken
    const id = jobs.start(async (dropped, onAdvance) => {
      try {
        const { words, heardLanguage } = await withChain(dropped, async (chain, signal) => {
          const options = { signal, onAdvance }
          if (!text) return chain.recognizeFile(sound.path, language, options)
          const segments = await readTextGrid(text.path)
          return {
            words: await chain.alignFile(sound.path, segments, language, options),
            heardLanguage: undefined,
          }
        })
        return { words: words.map(asJobWord), heardLanguage }
      } finally {
        await Promise.all(taken.map(upload => upload.remove()))
      }
    })
    return { id }
  }

  routes.post(base + captionPaths.uploads, call => call.json(describe(uploads.create())))

  routes.post(
    base + captionPaths.chunks(':id'),
    async call => {
      const { fields, files } = await receiveForm(call, workFolder)
      try {
        const chunk = files.get(chunkFields.data)
        if (!chunk) throw new Refusal(400, 'The chunk is missing.')
        return call.json(
          await uploads.addChunk(call.req.param('id'), Number(fields.get(chunkFields.number)), chunk),
        )
      } finally {
        await Promise.all([...files.values()].map(removeFile))
      }
    },
    { maxBytes: MOST_BYTES_OF_CHUNK },
  )

  routes.post(base + captionPaths.upload(':id'), async call => {
    const id = call.req.param('id')!
    await uploads.complete(id, (await readJson<UploadCompletion>(call)).ExpectedChunks)
    return call.json(describe(id))
  })

  routes.post(base + captionPaths.jobs, async call => {
    const { storageFileLocation, supportingStorageFileLocation, label, language } =
      await readJson<NewJob>(call)
    if (typeof language !== 'string') throw new Refusal(400, 'The language is missing.')
    const supporting = label === ALIGNMENT_JOB_LABEL ? [supportingStorageFileLocation] : []
    return call.json(startJob(uploads.take([storageFileLocation, ...supporting]), language))
  })

  routes.post(
    base + captionPaths.directUpload,
    async call => {
      const { fields, files } = await receiveForm(call, workFolder)
      const language = fields.get('language')
      const { audio, supporting } = directUploadFields
      const names = fields.get('label') === ALIGNMENT_JOB_LABEL ? [audio, supporting] : [audio]
      if (!language || files.size !== names.length || !names.every(name => files.has(name))) {
        await Promise.all([...files.values()].map(removeFile))
        throw new Refusal(400, 'The form does not hold what the job needs.')
      }
      const taken = names.map(name => files.get(name)!)
      return call.json(
        startJob(
          taken.map(file => ({ path: file.path, remove: () => removeFile(file) })),
          language,
        ),
      )
    },
    { maxBytes: MOST_BYTES_OF_DIRECT_UPLOAD },
  )

  routes.get(base + captionPaths.jobStatus(':id'), call => call.json(jobs.statusOf(call.req.param('id')!)))
  routes.get(base + captionPaths.jobFile(':id'), call => call.json(jobs.takeResult(call.req.param('id')!)))
}
