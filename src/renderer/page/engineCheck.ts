import { createPageFenra } from '../../engine/page/createPageFenra'
import { runBridge } from '../../shell/page/connectToShell'

/** Runs the media engine's own code once. Its failure tells the main process that the editor can't work. */
runBridge(() => {
  try {
    const noMedia = () => {
      throw new Error('This check has no media')
    }
    createPageFenra({ askNow: noMedia, ask: noMedia, address: '' })
      .createProject(705_600_000, 48_000, false)
      .dispose()
    console.log('Fenra check OK!')
  } catch (error) {
    console.error('Error loading fenra:', error)
    throw error
  }
})
