import { useMemo } from 'react'
import { CommandButton } from '../../../chrome/controls/CommandButton'
import { classNames } from '../../../foundation/screen/interfaceConstants'
import type { SectionGeometry } from '../../../model/transcript/lines/SectionGeometry'
import { strings } from '../../../resources/strings'
import { getTranscriptFault } from './getTranscriptFault'
import { IncompleteTranscriptFlyout } from './IncompleteTranscriptFlyout'
import styles from './prompts.module.css'

/** Tells that a scene's words are missing or doubtful, and offers to transcribe it. */
export function TranscriptPrompt({ geometry, isIdle }: { geometry: SectionGeometry; isIdle: boolean }) {
  const fault = useMemo(() => getTranscriptFault(geometry, isIdle), [geometry, isIdle])
  if (!fault || !geometry.section) return null
  const { startTime } = geometry.section
  if (fault !== 'missing') {
    return <IncompleteTranscriptFlyout startTime={startTime} hasTranscriptScrunch={fault === 'scrunched'} />
  }
  return (
    <div className={`${styles.missing} ${classNames.nonTranscribedSectionOverlay}`}>
      <span>{strings.errorMessage.transcriptionMissingFromSection}</span>
      <CommandButton
        command="transcribeNonTranscribedSection"
        commandArguments={[startTime]}
        buttonType="dark"
        className={`${styles.action} ${classNames.eventHandlingBoundary}`}
      >
        {strings.edit.nonTranscribedSections.transcribeNonTranscribedSectionButton}
      </CommandButton>
    </div>
  )
}
