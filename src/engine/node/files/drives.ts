/**
 * Files are read by blocking calls here, and a network drive that has gone would never let them return. Whoever runs the
 * engine beside other things knows which drives are silent: what lies there counts as missing.
 */
export const drives = {
  /** Until `isSilent` can tell. Nothing where it can at once. */
  look: (_path: string): Promise<void> | undefined => undefined,
  isSilent: (_path: string): boolean => false,
  refuseSilent(path: string): void {
    if (drives.isSilent(path)) throw new Error('Its drive does not answer.')
  },
}
