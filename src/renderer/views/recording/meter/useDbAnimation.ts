import { useEffect, useEffectEvent, useRef } from 'react'
import { followLevel, minDbTick } from './meterScales'

/** Levels where 1 is full scale. */
export interface LevelSource {
  getSamplingRms(): number
  getSamplingPeak(): number
}

/** Draws a source's levels, in decibels, in every frame. Without a source they fall to the floor, and then it rests. */
export function useDbAnimation(
  source: LevelSource | null,
  onFrame: (rmsDb: number, peakDb: number) => void,
): void {
  const shown = useRef({ rms: minDbTick, peak: minDbTick })
  const draw = useEffectEvent(onFrame)
  useEffect(() => {
    let previousTime = performance.now()
    let frame = requestAnimationFrame(function step(time) {
      const elapsed = Math.max(0, time - previousTime)
      previousTime = time
      const rms = followLevel(shown.current.rms, source?.getSamplingRms() ?? 0, elapsed)
      const peak = followLevel(shown.current.peak, source?.getSamplingPeak() ?? 0, elapsed)
      shown.current = { rms, peak }
      draw(rms, peak)
      if (source || Math.max(rms, peak) > minDbTick) frame = requestAnimationFrame(step)
    })
    return () => cancelAnimationFrame(frame)
  }, [source])
}
