import { DriveSilence } from '../system/askDrive'

const explanations: Record<string, string> = {
  EACCES: 'You have no permission to do this here.',
  EEXIST: 'There is already something with this name.',
  EINVAL: 'This name can’t be used here.',
  ENAMETOOLONG: 'The name is too long.',
  ENOENT: 'This folder does not exist.',
  ENOSPC: 'The disk is full.',
  ENOTDIR: 'This is not a folder.',
  EPERM: 'You have no permission to do this here.',
  EROFS: 'Nothing can be changed on this disk.',
}

/** What the user is told of an error of the file system. */
export const explainFailure = (error: unknown) =>
  error instanceof DriveSilence
    ? error.message
    : (explanations[(error as NodeJS.ErrnoException).code ?? ''] ??
      'This can’t be read or changed at the moment.')
