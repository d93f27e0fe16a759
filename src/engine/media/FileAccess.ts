/** The few things that a project does with files itself, done by the main process or by Node. */
export interface FileAccess {
  /**
   * Writes the text under the file's name plus ".partial", makes sure that it is on the disk, and renames it. After
   * a crash, a kill or on a full disk the old file is still whole.
   */
  replaceFile(path: string, text: string): Promise<void>
}
