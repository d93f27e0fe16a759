import type { CommandHandlers } from '../../foundation/commands/commandBus'
import type { ProjectEditor } from '../ProjectEditor'

export function createSceneCommands({ scenes, playback }: ProjectEditor): CommandHandlers {
  return {
    addSceneAtIndex: (_event, index: number) => scenes.addSceneAtIndex(index),
    addSceneBeforeIndex: (_event, index: number) => scenes.addSceneAtIndex(index),
    addSceneAfterIndex: (_event, index: number) => scenes.addSceneAtIndex(index + 1),
    splitScene: (_event, time: number) => scenes.splitScene(time),
    splitSceneAtPlayhead: () => scenes.splitScene(playback.getPlaybackEditTime()),
    deleteScene: (_event, start: number, end: number) => scenes.deleteScene(start, end),
    exportScene: (_event, start: number) => scenes.exportScene(start),
  }
}
