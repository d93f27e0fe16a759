// The built application, with two more requests that its main process answers: the bus is closed to outsiders.
await import('../../dist/main/main.js')

const shell = globalThis.mainThreadShim.desktopShell
const { messages } = shell
let states = {}
messages.on('commandStateChanged', (_event, _property, value) => {
  states = value
})

/** As an item of a context menu does. False when the command isn't enabled. */
messages.handle('tap:send', ({ sender }, command, ...args) => {
  if ((states[command] ?? 'enabled') !== 'enabled') return false
  sender.send(command, ...args)
  messages.emit(command, null, ...args)
  return true
})

messages.handle('tap:heard', () =>
  [...messages.listeners].flatMap(([name, all]) => (all.length ? [name] : [])),
)
