import { describe, expect, test, vi } from 'vitest'
import { openSpeechProject } from './testing/openSpeechProject'

describe('a batch of changes', () => {
  test('is one undo step, also around others, and closes when a change throws', () => {
    const { project, find, show } = openSpeechProject('so 1 um 1 hello 1')
    const callback = vi.fn()
    project.addCallback(callback)
    const replace = (text: string, newText: string) =>
      project.transcriptModel.replaceWordText(find(text), newText, project.editRate)

    project.update(() => {
      project.update(() => replace('so', 'well'), false)
      replace('um', 'er')
    })
    expect(show()).toBe('well er hello')
    expect(callback).toHaveBeenCalledTimes(2)
    expect(() =>
      project.update(() => {
        replace('hello', 'bye')
        throw new Error('no')
      }),
    ).toThrow('no')
    expect(show()).toBe('well er bye')

    project.undo()
    expect(show()).toBe('well er hello')
    project.undo()
    expect(show()).toBe('so um hello')
    expect(project.canUndo).toBe(false)
    project.redo()
    expect(show()).toBe('well er hello')
  })
})
