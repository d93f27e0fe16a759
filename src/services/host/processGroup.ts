/** On Windows the system ends a process's children with it. */
export const hasProcessGroups = process.platform !== 'win32'

/** Ends the process that leads the group, and all programs that it has started. */
export function endGroup(leaderId: number) {
  try {
    if (hasProcessGroups) process.kill(-leaderId, 'SIGKILL')
  } catch {
    // None of them is left.
  }
}
