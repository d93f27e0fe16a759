import { explainMisspelledAction } from '../../cli/misspelledAction'
import { asksForSomething } from './CommandLines'
import { isCommandLineOn } from './help'

const asksForHelp = new Set(['-h', '--version', 'help'])

/** What a start without actions should tell whoever typed it. With `isRefused` it can't mean what they want. */
export function judgeStart(args: readonly string[]): { message: string; isRefused: boolean } | undefined {
  const given = args.slice(2)
  if (asksForSomething(given)) return undefined
  const misspelled = explainMisspelledAction(given)
  if (misspelled) return { message: misspelled, isRefused: true }
  if (isCommandLineOn() && given.some(argument => asksForHelp.has(argument)))
    return { message: '"verbolo --help" tells what Verbolo can do.', isRefused: true }
  // What follows a switch may be its value.
  const file = given.find(
    (argument, index) => !argument.startsWith('-') && !given[index - 1]?.startsWith('--'),
  )
  return file === undefined
    ? undefined
    : {
        message: `Verbolo opens only projects (.verbolo), not ${JSON.stringify(file)}. To import sound or video, drop it on the window.`,
        isRefused: false,
      }
}
