import { dottedExtension, fileExtensions } from '../../../foundation/constants'
import { extname, getFileIdentity } from '../../../foundation/system/files'
import type { VerboloProject } from '../VerboloProject'

/** Whether something would be lost if a file of another kind took its place: a project, or media of this one. */
export async function isUsedByProject(project: VerboloProject, file: string): Promise<boolean> {
  // What lies on a drive that is gone can't be overwritten, and the writing itself tells why.
  const identify = (path: string) => getFileIdentity(path).catch(() => undefined)
  const identity = await identify(file)
  if (identity === undefined) return false
  if (extname(file).toLowerCase() === dottedExtension(fileExtensions.verbolo)) return true
  // By whatever name or link.
  const own = [project.fileOnDisk, ...project.audioModel.getSources()].filter(path => path !== null)
  return (await Promise.all(own.map(identify))).includes(identity)
}
