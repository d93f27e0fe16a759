// What a test may need of the machine, for `test.runIf`. Nothing here is tried out: on Linux, where the setup step
// provides all of it, a missing piece has to fail the tests rather than skip them.

/** Presses real keys and moves real windows. */
export const hasXdotool = process.platform === 'linux'

/** Windows ends a process whatever signal it is sent. */
export const hasSignals = process.platform !== 'win32'

/** Windows lets only administrators make them. */
export const hasSymbolicLinks = process.platform !== 'win32'

/** Windows starts only programs. */
export const startsScripts = process.platform !== 'win32'
