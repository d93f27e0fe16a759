import { useId, useLayoutEffect, useRef } from 'react'
import { useProject } from '../../../editor/useProjectStore'
import type { ProjectSound } from '../../../model/project/sound/ProjectSound'
import type { LineItems } from '../../../model/transcript/lines/LineBreaker'
import { getWaveformColors, getWordPath, type WaveformMarks, waveformHeight } from './lineWaveformShape'
import styles from './words.module.css'

/** The sound under a line's words. It is one path, and a selection changes only its fill. */
export function LineWaveform({ items, ...marks }: { items: LineItems } & WaveformMarks) {
  const { sound } = useProject()
  const path = useRef<SVGPathElement>(null)
  const gradientId = useId()
  useLayoutEffect(() => drawWords(sound, items, path.current!), [sound, items])

  const colors = getWaveformColors(items, marks)
  const isPlain = colors.length === 1
  const last = items[items.length - 1]
  const width = last.x + last.width
  return (
    <svg className={styles.waveform} width={width} height={waveformHeight} aria-hidden={true}>
      {!isPlain && (
        <linearGradient id={gradientId} gradientUnits="userSpaceOnUse" x2={width}>
          {colors.flatMap(({ x, color, opacity }, i) =>
            [x, colors[i + 1]?.x ?? width].map((edge, side) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: stops are nothing but their order.
              <stop key={2 * i + side} offset={edge / width} stopColor={color} stopOpacity={opacity} />
            )),
          )}
        </linearGradient>
      )}
      <path
        ref={path}
        fill={isPlain ? colors[0].color : `url(#${gradientId})`}
        fillOpacity={isPlain ? colors[0].opacity : undefined}
      />
    </svg>
  )
}

export const hasSound = ({ word, width }: LineItems[number]) => width > 0 && !word.scriptOnly

/**
 * Writes straight to the element: what is known is then there in the line's first frame, and an edit doesn't flicker.
 * Returns what ends the waiting for the rest.
 */
function drawWords(sound: ProjectSound, items: LineItems, path: SVGPathElement): () => void {
  const sounding = items.filter(hasSound)
  const pieces: string[] = []
  let isEnded = false
  let isWriteQueued = false
  const queueWrite = () => {
    if (isWriteQueued) return
    isWriteQueued = true
    queueMicrotask(() => {
      isWriteQueued = false
      if (!isEnded) path.setAttribute('d', pieces.join(''))
    })
  }
  for (const item of sounding) {
    sound.getWaveformPoints(item.word, item.width, waveformHeight, false, 0).then(
      points => {
        if (isEnded || !points) return
        pieces.push(getWordPath(points, item))
        queueWrite()
      },
      error => console.warn('Unable to draw the waveform of a word', error),
    )
  }
  queueWrite()
  return () => {
    isEnded = true
    for (const { word } of sounding) sound.cancelGetWaveform(word)
  }
}
