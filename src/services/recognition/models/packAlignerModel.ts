import { readFile } from 'node:fs/promises'
import { zipSync } from 'fflate'
import {
  installedContents,
  MODEL_FORMAT,
  type ModelDescription,
  type ModelFiles,
} from '../../../engine/alignment/model/ModelFiles'
import {
  type AlignerModelName,
  alignerModelLanguages,
  getAlignerFileNames,
} from '../../../protocols/alignerModels'

const notice = `These files hold the CMU Sphinx "en-us" acoustic model and the CMU Pronouncing Dictionary,
copyright Carnegie Mellon University and Alpha Cephei Inc., under their two-clause BSD licences.
`

/** The archive that the application installs for the engine's aligner. All languages share the phones of English. */
export async function packAlignerModel(
  name: AlignerModelName,
  files: ModelFiles,
): Promise<Uint8Array<ArrayBuffer>> {
  const description: ModelDescription = { format: MODEL_FORMAT, language: alignerModelLanguages[name] }
  const contents = await Promise.all(
    installedContents.map(content => {
      if (content === 'notice') return Buffer.from(notice)
      if (content === 'description') return Buffer.from(JSON.stringify(description))
      return content === 'dictionary' && description.language !== 'en'
        ? Buffer.alloc(0)
        : readFile(files[content])
    }),
  )
  const entries = getAlignerFileNames(name).map((fileName, index) => [fileName, contents[index]])
  // It doesn't leave this computer, so squeezing it would only take time.
  return zipSync(Object.fromEntries(entries), { level: 0 }) as Uint8Array<ArrayBuffer>
}
