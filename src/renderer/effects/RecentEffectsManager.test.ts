/*
 * Adds plug-ins to the shared list of recent effects through an editor from `openEffects`, then
 * checks its order, its limit and that each path appears once. The other tests need no editor:
 * they check the initials, the hash and the gradient that icons are made from.
 */
import { expect, test, vi } from 'vitest'
import { openEffects } from '../model/project/testing/openEffects'
import { MAX_RECENT_EFFECTS } from './RecentEffectsManager'
import { getInitials, hashString, selectGradient } from './vstIcon'

test('the plug-ins that were added last come first, each file once', () => {
  // The clock starts at 0 and moves 1 ms before each addition, so no two timestamps tie and the
  // sort by time has one answer.
  vi.useFakeTimers({ now: 0 })
  const { recentEffectsManager } = openEffects().editor
  const add = (name: string, path = `/vst/${name}`) => {
    vi.advanceTimersByTime(1)
    recentEffectsManager.addRecentEffect(`VSTEffect-${name}`, path, name)
  }
  // Adds 51 plug-ins, `Gate 0` to `Gate 50`, one more than the limit, so `Gate 0` drops out.
  for (let count = 0; count <= MAX_RECENT_EFFECTS; count++) add(`Gate ${count}`)
  const before = recentEffectsManager.findRecentEffectByVstId('Gate 7')._unsafeUnwrap()
  // A known path with a new name and id: the entry moves to the front and keeps its `id`, and the
  // length stays 50.
  add('Gate', '/vst/Gate 7')
  vi.useRealTimers()

  const recent = recentEffectsManager.getRecentEffects()
  expect(recent).toHaveLength(MAX_RECENT_EFFECTS)
  expect(recent.slice(0, 2).map(effect => effect.vstId)).toEqual(['Gate', 'Gate 50'])
  expect(recent.at(-1)?.vstId).toBe('Gate 1')
  expect(recent[0].id).toBe(before.id)
  recentEffectsManager.removeRecentEffect('/vst/Gate 7')
  expect(recentEffectsManager.findRecentEffectByVstId('Gate').isErr()).toBe(true)
})

test.each([
  ['VSTEffect-Pro Gate 3', 'PG'],
  ['VSTEffect-reverb', 'R'],
  ['VSTEffect-', '?'],
  ['  ', '?'],
])('the icon of "%s" says %s', (name, initials) => {
  expect(getInitials(name)).toBe(initials)
})

test('a plug-in keeps its colours', () => {
  // 97 · 31² + 98 · 31 + 99 = 96354, from the character codes of "abc".
  expect(hashString('abc')).toBe(96_354)
  expect(selectGradient('abc')).toEqual(['#FF822E', '#FFC82E'])
})
