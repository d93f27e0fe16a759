import { connectToShell, runBridge } from '../../../src/shell/page/connectToShell'

/** A page that does what a test tells it, and has the shell at hand as `shell`. */
runBridge(() => {
  if (location.search === '?broken') throw new Error('The bridge is broken')
  const shell = connectToShell()
  Object.assign(window, { shell })
  shell.messenger.on('run', async (_event, id: number, text: string) => {
    try {
      // biome-ignore lint/security/noGlobalEval: the tests' own functions
      shell.messenger.send('ran', id, await globalThis.eval(text))
    } catch (error) {
      shell.messenger.send('ran', id, undefined, error)
    }
  })
  shell.messenger.send('ready')
})
