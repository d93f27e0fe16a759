import { useRef, useState } from 'react'
import type { EditTime } from '../../../../engine/times'
import { useOpenLayer } from '../../../chrome/controls/useOpenLayer'
import { DarkPanelWithActions } from '../../../chrome/dialogs/DarkPanelWithActions'
import { WarningTriangle } from '../../../chrome/pictures/WarningTriangle'
import { sendCommand } from '../../../foundation/commands/commandBus'
import { classNames, zIndex } from '../../../foundation/screen/interfaceConstants'
import { strings } from '../../../resources/strings'
import { SimpleButton } from '../../../stylekit/SimpleButton'
import styles from './prompts.module.css'

interface IncompleteTranscriptFlyoutProps {
  startTime: EditTime
  hasTranscriptScrunch: boolean
}

const { incompleteTranscriptFlyout: incomplete, incompleteTranscriptFlyoutWithTranscriptScrunch: scrunched } =
  strings.edit.nonTranscribedSections

/** The warning at a bubble's corner, and what it has to say. */
export function IncompleteTranscriptFlyout({
  startTime,
  hasTranscriptScrunch,
}: IncompleteTranscriptFlyoutProps) {
  const container = useRef<HTMLDivElement>(null)
  const [isOpen, setIsOpen] = useState(false)
  useOpenLayer(container, () => setIsOpen(false), isOpen)
  const { title, body } = hasTranscriptScrunch ? scrunched : incomplete

  function answer(): void {
    setIsOpen(false)
    if (hasTranscriptScrunch) return
    console.info(`Retranscribing section with partial transcript at time ${startTime}`)
    sendCommand('transcribeNonTranscribedSection', startTime)
  }

  return (
    <div
      ref={container}
      className={`${styles.flyout} ${classNames.nonranscribedSectionFlyoutPanel} ${classNames.eventHandlingBoundary}`}
      style={{ zIndex: isOpen ? zIndex.createFlyout : undefined }}
    >
      <SimpleButton
        className={`${styles.warning} ${classNames.nonranscribedSectionTooltipContainer}`}
        tooltip={title}
        aria-label={title}
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      >
        <WarningTriangle />
      </SimpleButton>
      {isOpen && (
        <div ref={bringIntoView} className={styles.panel}>
          <DarkPanelWithActions
            panelWidth="320px"
            title={title}
            subtitle={body}
            buttons={[
              <SimpleButton key="answer" buttonType="dark" className={styles.action} onClick={answer}>
                {hasTranscriptScrunch ? scrunched.okayButton : incomplete.retryButton}
              </SimpleButton>,
            ]}
          />
        </div>
      )}
    </div>
  )
}

/** The list would cut it off at its lower edge. */
const bringIntoView = (panel: HTMLElement | null) => void panel?.scrollIntoView({ block: 'nearest' })
