import type { RunningApplication } from './Desktop'

/** What the logs say of the first error that reached the top of the main process or of the page. */
export const findUnhandledError = ({ readOutput, desktop }: RunningApplication): string | undefined =>
  /(Uncaught Exception|Unhandled error occurred).{0,1500}/s.exec(readOutput() + desktop.readPageLog())?.[0]
