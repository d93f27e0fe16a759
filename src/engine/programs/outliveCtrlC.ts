/**
 * In a terminal, Ctrl+C reaches every process that was started there. The application asks about unsaved work, and goes on
 * if the user cancels: so must this one, which ends with it.
 */
export function outliveCtrlC() {
  process.on('SIGINT', () => {})
}
