/** Windows lets only some of its users make them. */
export const hasSymbolicLinks = process.platform !== 'win32'

/** Whether a file that begins with `#!/bin/sh` can stand in for a program. */
export const hasShellScripts = process.platform !== 'win32'
