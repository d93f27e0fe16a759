import { useProjectStore } from '../../../editor/useProjectStore'
import { calculateProjection } from '../../../foundation/values/numeric'
import { UndeleteMarker } from '../../document/words/UndeleteMarker'
import type { WaveformCalculator } from '../geometry/WaveformCalculator'
import styles from './drawing.module.css'

/** Points that lie this little out of sight are shown at the edge. */
const overscanSeconds = 0.5

export function WaveformUndeletePoints({
  calculator,
  height,
}: {
  calculator: WaveformCalculator
  height: number
}) {
  const points = useProjectStore(state => state.undeletePoints)
  const { width, editRate } = calculator
  const [start, end] = calculator.getVisibleRegion()
  const overscan = overscanSeconds * editRate
  const shown = points?.filter(({ editTime }) => start - overscan <= editTime && editTime <= end + overscan)
  if (!shown?.length) return null
  return (
    // biome-ignore lint/a11y/noSvgWithoutTitle: each marker has its own
    <svg className={styles.undeletePoints} width={width} height={height}>
      {shown.map(({ editTime }) => (
        <UndeleteMarker
          key={editTime}
          left={Math.round(calculateProjection(editTime, start, end, 0, width))}
          height={height}
          editTime={editTime}
          onWaveformPanel={true}
        />
      ))}
    </svg>
  )
}
