/** The few things that the engine does with files itself, done by the main process or by Node. */
export interface FileAccess {
  /**
   * Writes the text beside the file, makes sure that it is on the disk, and renames it. After a crash, a kill or on a
   * full disk the old file is still whole, and writing from two places at once leaves one of both texts.
   */
  replaceFile(path: string, text: string): Promise<void>
  /** Null when there is no such file. */
  readText(path: string): Promise<string | null>
  /** For small files: everything stands still until the answer is there. */
  readTextNow(path: string): string | null
  /** For small files. On a full disk the old file is still whole. */
  writeTextNow(path: string, text: string): void
}
