import { strings } from '../../resources/strings'
import { Settings } from '../settings/Settings'
import { showUnaskedError } from './nativeDialogs'

/** For an error that nobody expected. Where it ends the application, its user also reads where the work is. */
export function showFinalError() {
  const { unexpectedError, unexpectedErrorTitle, workIsKept } = strings.errorMessage
  const { isEnding, workFile } = Settings
  const detail = isEnding && workFile ? workIsKept(workFile) : undefined
  return showUnaskedError(unexpectedError, unexpectedErrorTitle, detail)
}
