/** What a process logs goes to its file and to its console, with one-time sign-in codes taken out first. */
export type LogLevel = (typeof levels)[number]

const levels = ['error', 'warn', 'info', 'log', 'debug'] as const
const levelsInFile: ReadonlySet<LogLevel> = new Set(['error', 'warn', 'info', 'log'])

/**
 * Sends every console function of this process through the redaction, and on to `writeLine` from "info" upwards.
 * `printInstead` takes the console's place.
 */
export function configureLogging(
  writeLine: (line: string) => void,
  inspect: (value: unknown) => string,
  printInstead?: (...entry: unknown[]) => void,
) {
  for (const level of levels) {
    const print = printInstead ?? console[level].bind(console)
    console[level] = (...message: unknown[]) => {
      const entry = redactCommandLineLogEntry(message)
      print(...entry)
      if (!levelsInFile.has(level)) return
      const text = fillPlaces(entry.map(part => (typeof part === 'string' ? part : inspect(part))))
      writeLine(`${new Date().toISOString()} ${level === 'log' ? 'info' : level}  ${text}\n`)
    }
  }
}

/** Libraries leave places in the first text for the others, as consoles fill them. */
function fillPlaces([first = '', ...others]: readonly string[]): string {
  const text = first.replace(/%[sdifoO]/g, place => others.shift() ?? place)
  return [text, ...others].join(' ')
}

/** Only entries that announce a command line are rewritten: others may quote an address on purpose. */
export function redactCommandLineLogEntry(message: unknown[]): unknown[] {
  const [announcement, commandLine, ...rest] = message
  if (typeof announcement !== 'string' || !announcement.includes('command line') || message.length < 2) {
    return message
  }
  const redacted = Array.isArray(commandLine)
    ? commandLine.map(redactSignInCode)
    : redactSignInCode(commandLine)
  return [announcement, redacted, ...rest]
}

export function redactSignInCode(text: unknown): unknown {
  if (typeof text !== 'string') return text
  return text.replace(/(authcallback.*?[?&]code=)[^&]*/is, '$1<REDACTED>')
}
