import type { CommandHandlers } from '../../foundation/commands/commandBus'
import type { ProjectEditor } from '../ProjectEditor'

export function createSceneCommands({ scenes, script, playback }: ProjectEditor): CommandHandlers {
  const addScene = (index: number) => script.runAround(() => scenes.addSceneAtIndex(index))
  return {
    addSceneAtIndex: (_event, index) => addScene(index),
    addSceneBeforeIndex: (_event, index) => addScene(index),
    addSceneAfterIndex: (_event, index) => addScene(index + 1),
    splitScene: (_event, time) => scenes.splitScene(time),
    splitSceneAtPlayhead: () => scenes.splitScene(playback.getPlaybackEditTime()),
    deleteScene: (_event, start, end) => script.runAround(() => scenes.deleteScene(start, end)),
    exportScene: (_event, start) => scenes.exportScene(start),
  }
}
