import { memo, useEffect, useState } from 'react'
import { sendCommand } from '../../foundation/commands/commandBus'
import { ProgressTrack } from './ProgressTrack'
import { timeRemaining } from './timeRemaining'

interface ProgressBarProps {
  /** In percent; null when nobody knows how far the work is. */
  value: number | null
  isActive: boolean
  /** In milliseconds since the epoch */
  estimatedFinish: number | null
  'aria-label'?: string
}

const UPDATE_INTERVAL_MS = 500
/** A negative fraction takes the progress off the taskbar. */
const noProgress = -1

function useTaskbarProgress(isActive: boolean, value: number | null): void {
  useEffect(() => {
    sendCommand('setProgressBar', isActive ? (value ?? 0) / 100 : noProgress)
  }, [isActive, value])
  useEffect(() => () => void sendCommand('setProgressBar', noProgress), [])
}

function useClock(isRunning: boolean): number {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    if (!isRunning) return
    setNow(Date.now())
    const timer = setInterval(() => setNow(Date.now()), UPDATE_INTERVAL_MS)
    return () => clearInterval(timer)
  }, [isRunning])
  return now
}

/** The progress of a long operation, shown on the window's taskbar button too. */
export const ProgressBar = memo(function ProgressBar({
  value,
  isActive,
  estimatedFinish,
  'aria-label': ariaLabel,
}: ProgressBarProps) {
  useTaskbarProgress(isActive, value)
  const now = useClock(isActive && estimatedFinish !== null)
  if (!isActive) return null
  return (
    <div>
      <ProgressTrack value={value} aria-label={ariaLabel} />
      {timeRemaining(now, estimatedFinish)}
    </div>
  )
})
