import { invokableCommands } from '../../renderer/foundation/messages/requestNames'
import { shell } from '../preamble'

/** The pages' reads and writes of the named stores. Reads hold the page, so they wait for nothing. */
export function registerStoreHandlers() {
  const { messages } = shell
  messages.handle(invokableCommands.setStoreValue, (_event, store: string, key: string, value: unknown) =>
    shell.openStore(store).set(key, value),
  )
  messages.handle(invokableCommands.deleteStoreValue, (_event, store: string, key: string) =>
    shell.openStore(store).delete(key),
  )
  messages.handleSync(invokableCommands.getAllStoreValues, (_event, store: string) =>
    shell.openStore(store).getAllValues(),
  )
}
