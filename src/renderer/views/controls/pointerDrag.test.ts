import { afterEach, expect, test, vi } from 'vitest'
import { followPointer, ignoreTremble } from './pointerDrag'

afterEach(() => vi.unstubAllGlobals())

function press() {
  const frames = new Set<() => void>()
  vi.stubGlobal('window', new EventTarget())
  vi.stubGlobal('requestAnimationFrame', (callback: () => void) => frames.add(callback) && callback)
  vi.stubGlobal('cancelAnimationFrame', (callback: () => void) => frames.delete(callback))
  const element = { setPointerCapture() {}, hasPointerCapture: () => false } as unknown as Element
  const heard: string[] = []
  const stop = followPointer(element, 1, {
    move: ({ x }) => heard.push(`move ${x}`),
    end: place => heard.push(`end ${place?.x}`),
  })
  const send = (type: string, clientX = 0, pointerId = 1) =>
    window.dispatchEvent(Object.assign(new Event(type), { pointerId, clientX }))
  const nextFrame = () => {
    for (const callback of frames) frames.delete(callback) && callback()
  }
  return { heard, stop, send, nextFrame }
}

test.each([
  ['pointerup', 'end 9'],
  ['pointercancel', 'end undefined'],
  ['lostpointercapture', 'end undefined'],
  ['its view going away', 'end undefined'],
])('%s ends a drag once, after the move that still waited for its frame', (cause, end) => {
  const { heard, stop, send, nextFrame } = press()
  send('pointermove', 1)
  send('pointermove', 2)
  send('pointerup', 7, 2)
  nextFrame()
  send('pointermove', 3)
  if (cause.includes(' ')) stop()
  else send(cause, 9)
  for (const type of ['pointermove', 'pointerup', 'lostpointercapture']) send(type)
  stop()
  nextFrame()
  expect(heard).toEqual(['move 2', 'move 3', end])
})

test('a tremble is no drag, but a drag may return to where it began', () => {
  const heard: number[] = []
  const drag = ignoreTremble({ x: 10, y: 0 }, { move: ({ x }) => heard.push(x), end() {} })
  for (const x of [11, 7, 14, 11, 10]) drag.move({ x, y: 0 })
  expect(heard).toEqual([14, 11, 10])
})
