import { expect, test } from 'vitest'
import { joinTexts } from './joinTexts'

/** Each word lasts a second, and each text begins so many seconds behind the one before. */
function join(texts: readonly string[], pause: number): string {
  let time = 0
  const timed = texts.map(text => {
    time += pause
    return text.split(' ').map(text => ({ text, start: time, end: ++time }))
  })
  return joinTexts(timed)
    .map(word => word.text)
    .join(' ')
}

test.each([
  [['to the east.', 'or west.'], 0.5, 'to the east or west.'],
  [['a similar process,', 'Produced by hand'], 0.5, 'a similar process, produced by hand'],
  [['He left.', 'Then she came.'], 0.5, 'He left. Then she came.'],
  [['so I think', 'Yes, exactly.'], 2, 'so I think Yes, exactly.'],
  [['and then', "I'm sure"], 0.5, "and then I'm sure"],
  [['and then', 'Anna came, as Anna does.'], 0.5, 'and then Anna came, as Anna does.'],
  [['I met Mr.', 'van Dyk'], 0.5, 'I met Mr. van Dyk'],
])('%j, %d s apart', (texts, pause, joined) => {
  expect(join(texts, pause)).toBe(joined)
})
