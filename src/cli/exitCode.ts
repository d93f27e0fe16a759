/** How the process ends, for the shell or program that started it. */
export const exitCode = {
  ok: 0,
  genericError: 1,
  invalidArguments: 2,
  loadingFenraFailed: 3,
  startupUpdateFailed: 4,
  cliUpdateAvailable: 6,
} as const
