import { expect, test } from 'vitest'
import { openTestProject } from '../testing/openTestProject'

test('inserts, cuts, undoes and redoes', () => {
  const { project } = openTestProject('a10 b10 c10')
  expect(project.duration).toBe(30)
  project.rippleDelete(10, 10)
  expect(project.transcription.allData()).toEqual([
    { time: 0, value: 'a' },
    { time: 10, value: 'c' },
  ])
  project.undo()
  expect(project.transcription.keyframeTimes()).toEqual([0, 10, 20])
  project.redo()
  expect(project.duration).toBe(20)
})
