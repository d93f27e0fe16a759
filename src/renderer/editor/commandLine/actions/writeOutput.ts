import { writeFile } from '../../../foundation/system/files'
import { explainFileError } from '../../../model/project/files/explainFileError'
import { strings } from '../../../resources/strings'

/** The file that an action was asked for. It may be a pipe. */
export async function writeOutput(file: string, text: string): Promise<void> {
  try {
    await writeFile(file, text)
  } catch (error) {
    const reason = explainFileError(error).message
    throw new Error(strings.errorMessage.cliFileNotWritten(file, reason), { cause: error })
  }
}
