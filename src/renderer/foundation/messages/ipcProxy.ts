import type { ArgumentsOf } from '../commands/commandArguments'
import { type CommandBus, commandBus, LocalCommandEvent } from '../commands/commandBus'
import type { ProxySyncCommandName } from '../commands/commandTable'

const revisions = new WeakMap<object, number>()

/** A number that is another one after each change of a mirrored object's properties, whichever process made it. */
export const getRevision = (mirroredObject: object): number => revisions.get(mirroredObject) ?? 0

/** All mirrored objects of the main process, by the request for them. A page needs them at once. */
export const mirroredValues: Record<string, object> = {}

/**
 * An object that exists in both processes and stays equal. A write is readable at once and reaches the other process
 * as the update command, but only when the value isn't identical to the held one: replace lists and records whole, a
 * change inside them is seen by nobody.
 *
 * The main process holds the first values; the page waits for them and ignores its own.
 */
export function makeIPCProxy<Values extends object>(
  tag: string,
  updateCommand: ProxySyncCommandName,
  firstValues: Values,
  bus: CommandBus = commandBus,
): Values {
  const request = `get-global-proxy-${tag}`
  const connection = bus.getConnection()
  const values: Values = connection?.process === 'page' ? connection.messages.sendSync(request) : firstValues
  if (connection?.process === 'main') {
    mirroredValues[request] = values
    // A reloaded page asks again.
    connection.messages.handleSync(request, () => values)
  }

  bus.registerHandler(updateCommand, (event: unknown, property: string, value: unknown) => {
    // Taking back an own update would undo a later write of the same task.
    if (event === null || event instanceof LocalCommandEvent) return
    write(property, value)
  })

  /** Whether that changed anything. */
  function write(property: string | symbol, value: unknown): boolean {
    const isChange = !Object.is(Reflect.get(values, property), value)
    Reflect.set(values, property, value)
    if (isChange) revisions.set(mirror, getRevision(mirror) + 1)
    return isChange
  }

  const mirror = new Proxy(values, {
    set(_values, property, value) {
      if (write(property, value))
        bus.sendCommand(updateCommand, ...([property, value] as ArgumentsOf<ProxySyncCommandName>))
      return true
    },
  })
  return mirror
}
