import type { CommandHandlers } from '../../foundation/commands/commandBus'
import type { ProjectEditor } from '../ProjectEditor'

export function createSceneCommands({ scenes, script, playback }: ProjectEditor): CommandHandlers {
  const addScene = (index: number) => script.runAround(() => scenes.addSceneAtIndex(index))
  return {
    addSceneAtIndex: (_event, index: number) => addScene(index),
    addSceneBeforeIndex: (_event, index: number) => addScene(index),
    addSceneAfterIndex: (_event, index: number) => addScene(index + 1),
    splitScene: (_event, time: number) => scenes.splitScene(time),
    splitSceneAtPlayhead: () => scenes.splitScene(playback.getPlaybackEditTime()),
    deleteScene: (_event, start: number, end: number) =>
      script.runAround(() => scenes.deleteScene(start, end)),
    exportScene: (_event, start: number) => scenes.exportScene(start),
  }
}
