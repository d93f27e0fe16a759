import { strings } from '../../resources/strings'
import { getNodeShimForCurrentThread } from '../system/nodeShim'
import { showErrorDialog } from './nativeDialogs'

/**
 * Its path. The user is told of a file that has none here: some programs keep theirs where nobody else sees them, and a
 * picture of a web page lies nowhere.
 */
export async function findDroppedFile(file: File | undefined): Promise<string | undefined> {
  const path = file && getNodeShimForCurrentThread().webUtils.getPathForFile(file)
  if (file && !path) await showErrorDialog(strings.droppedFileOutOfReach(file.name))
  return path
}
