import type { Run } from './Desktop'

/** What the log says of the first error that reached the top of the page or of the main process. */
export const findUnhandledError = (run: Run): string | undefined =>
  /(Unhandled error occurred|Uncaught Exception).{0,1500}/s.exec(run.readOutput())?.[0]
