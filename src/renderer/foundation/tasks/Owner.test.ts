import { expect, test } from 'vitest'
import { Owner } from './Owner'

test('ends everything, the last first, though one of them fails', () => {
  const ended: string[] = []
  const owner = new Owner()
  owner.add(() => ended.push('first'))
  owner.add(() => {
    throw new Error('stuck')
  })
  owner.add({ dispose: () => ended.push('last') })
  expect(() => owner.dispose()).toThrow('stuck')
  owner.dispose()
  owner.add(() => ended.push('late'))
  expect(ended).toEqual(['last', 'first', 'late'])
})
