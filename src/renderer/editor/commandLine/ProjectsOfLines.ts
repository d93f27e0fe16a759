import type { VerboloProject } from '../../model/project/VerboloProject'

/**
 * Knows the unsaved project that command lines alone have made and edited. The next start offers only the newest backup of
 * a project without a file, and that one must not hide the user's.
 */
export class ProjectsOfLines {
  private latest: { readonly project: VerboloProject; readonly state: number } | null = null
  /** Lines have gone on from an unsaved project of the user, which only a backup holds now. */
  private haveLeftUsersWork = false

  /** Nobody has edited it since a line did. */
  has(project: VerboloProject): boolean {
    return this.latest?.project === project && this.latest.state === project.lastModified
  }

  note(project: VerboloProject): void {
    this.latest = { project, state: project.lastModified }
  }

  /** Before a line ends the project, which is backed up only while it is unsaved. */
  leave(project: VerboloProject): void {
    if (project.fileOnDisk || !project.isDirty()) return
    if (!this.has(project)) this.haveLeftUsersWork = true
    else if (this.haveLeftUsersWork) project.updateSavedTimeStamp()
  }
}
