import { readFile } from 'node:fs/promises'

/** The paths of the CMU "en-us" model's files. Its phones serve all languages. */
export interface AcousticModelFiles {
  readonly definition: string
  readonly means: string
  readonly variances: string
  readonly mixtureWeights: string
  readonly transitions: string
}

export interface ModelFiles extends AcousticModelFiles {
  /** Of English. */
  readonly dictionary: string
}

/** An installed model is eight files under names that the application has fixed. This is what they hold, in order. */
export const installedContents = [
  'notice',
  'dictionary',
  'mixtureWeights',
  'transitions',
  'means',
  'definition',
  'variances',
  'description',
] as const

export interface ModelDescription {
  readonly format: typeof MODEL_FORMAT
  /** Such as "en" or "pt". */
  readonly language: string
}

export const MODEL_FORMAT = 'verbolo-aligner-1'

export async function openInstalledModel(paths: readonly string[]) {
  const files = Object.fromEntries(
    installedContents.map((content, index) => [content, paths[index]]),
  ) as Record<(typeof installedContents)[number], string>
  const description: Partial<ModelDescription> | null = JSON.parse(await readFile(files.description, 'utf8'))
  if (description?.format !== MODEL_FORMAT || typeof description.language !== 'string') {
    throw new Error(`${files.description} describes no model that this aligner can use.`)
  }
  return { files: files as ModelFiles, language: description.language }
}
