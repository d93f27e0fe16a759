type WarningReporter = (error: unknown) => Promise<void>

let reporter: WarningReporter | undefined

/** For an error that was handled, and that the user doesn't see as a crash. Never fails. */
export async function reportErrorAsWarning(error: unknown): Promise<void> {
  try {
    await reporter?.(error)
  } catch (failure) {
    console.warn('Unable to report an error', failure)
  }
}

/** Until one is set, nothing is reported. */
export function setErrorAsWarningReporter(newReporter: WarningReporter | undefined) {
  reporter = newReporter
}
