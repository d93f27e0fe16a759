import { useLayoutEffect, useRef } from 'react'
import { useProject } from '../../../editor/useProjectStore'
import type { TranscriptItem } from '../../../model/transcript/TranscriptItem'
import { waveformBand } from './wordLook'

interface TranscriptWaveformProps {
  id: string
  word: TranscriptItem
  width: number
}

/** A word's sound, in the fill of the group around it. */
export function TranscriptWaveform({ id, word, width }: TranscriptWaveformProps) {
  const { sound } = useProject()
  const polygon = useRef<SVGPolygonElement>(null)

  // Straight to the element: known points are then there in the word's first frame, and nothing flickers.
  useLayoutEffect(() => {
    let element = polygon.current
    sound.getWaveformPoints(word, width, waveformBand.height, false, waveformBand.y).then(
      points => {
        if (!element || !points) return
        // They may be from a place where the word had more or less space around it. The last point tells.
        const drawnWidth = Number(/(\d+) \d+$/.exec(points.slice(-20))?.[1])
        element.setAttribute('points', points)
        element.setAttribute('transform', `scale(${width / drawnWidth} 1)`)
      },
      error => console.warn('Unable to draw the waveform of a word', error),
    )
    return () => {
      element = null
      sound.cancelGetWaveform(word)
    }
  }, [sound, word, width])

  return <polygon ref={polygon} id={id} />
}
