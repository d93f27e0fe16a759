import { memo } from 'react'
import { ControlPanel } from '../../views/transport/ControlPanel'

/** The lower part of the window, which is as high as its panels. */
export const BelowScriptSection = memo(function BelowScriptSection({
  timerCallback,
}: {
  timerCallback: () => number
}) {
  return (
    <div>
      <ControlPanel timerCallback={timerCallback} />
    </div>
  )
})
