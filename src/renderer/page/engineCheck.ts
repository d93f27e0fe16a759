import { createEngineProject } from '../../engine/project/EngineProject'
import { runBridge } from '../../shell/page/connectToShell'

runBridge(() => {
  if (typeof createEngineProject !== 'function') throw new Error('The media engine is incomplete')
})
