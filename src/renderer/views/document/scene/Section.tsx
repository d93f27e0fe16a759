import { memo, useRef } from 'react'
import { useClickOutsideHandler } from '../../../chrome/controls/useClickOutsideHandler'
import { useProject } from '../../../editor/useProjectStore'
import { sendLocalCommand } from '../../../foundation/commands/commandBus'
import { classNames } from '../../../foundation/screen/interfaceConstants'
import { lineMargin } from '../../../model/transcript/lines/LineBreaker'
import type { SectionGeometry } from '../../../model/transcript/lines/SectionGeometry'
import { useUiOptionsStore } from '../../../stores/useUiOptionsStore'
import { FloatingControls } from '../words/FloatingControls'
import { PlaybackCursor } from '../words/PlaybackCursor'
import { ScriptCursor } from '../words/ScriptCursor'
import { getScriptTextWidth } from '../words/wordLook'
import wordStyles from '../words/words.module.css'
import styles from './Section.module.css'
import { SectionBackground } from './SectionBackground'
import { SectionLine } from './SectionLine'
import { TranscriptPrompt } from './TranscriptPrompt'

export interface SectionProps {
  geometry: SectionGeometry
  width: number
  /** The lines to draw, by their indices. */
  firstLine: number
  behindLines: number
  isScrolling: boolean
  isRecordingInSection: boolean
}

/** A scene's bubble, from back to front. */
export const Section = memo(function Section(props: SectionProps) {
  const { geometry, width, firstLine, behindLines, isScrolling, isRecordingInSection } = props
  const project = useProject()
  const bubble = useRef<HTMLDivElement>(null)
  const scriptingMode = useUiOptionsStore(state => state.scriptingMode)
  // Recording counts as transcribing.
  const isTranscribing = useUiOptionsStore(state => state.transcriptionState !== 'stopped')
  const lines = geometry.lines.slice(firstLine, behindLines)
  const height = geometry.bottom - geometry.top

  // Only what was typed: among recorded words, a press on Play would take "Mr." apart and lengthen the sound.
  const typedWord = useUiOptionsStore(({ scriptingMode, activeWord }) =>
    scriptingMode && activeWord && geometry.flatItems.includes(activeWord) ? activeWord : null,
  )
  useClickOutsideHandler(
    bubble,
    () => typedWord && project.wordEdits.separateTrailingPunctuation(typedWord),
    typedWord !== null,
  )

  return (
    <div ref={bubble} className={`${styles.bubble} ${classNames.scriptSection}`} style={{ width, height }}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the command has a key and a button of its own. */}
      <div
        className={styles.drawing}
        onDoubleClick={() => scriptingMode || sendLocalCommand('toggleScriptingMode')}
      >
        <SectionBackground
          width={width}
          height={height}
          scriptingMode={scriptingMode}
          isRecordingInSection={isRecordingInSection}
        />
        {lines.map(line => (
          <SectionLine
            key={line.items[0].word.id}
            line={line}
            waveforms={isTranscribing ? 'none' : isScrolling ? 'known' : 'all'}
          />
        ))}
        {!geometry.section && scriptingMode && <EmptyTranscript />}
        {!scriptingMode && !isTranscribing && <PlaybackCursor lines={lines} />}
      </div>
      <TranscriptPrompt geometry={geometry} isIdle={!scriptingMode && !isTranscribing} />
      {!scriptingMode && <FloatingControls lines={lines} />}
    </div>
  )
})

/** Without any word there is still a place to type. */
function EmptyTranscript() {
  const composedText = useUiOptionsStore(state => state.scriptingComposedText)
  return (
    <div className={styles.line} style={{ paddingLeft: lineMargin }}>
      <span className={`${wordStyles.word} ${wordStyles.composed}`}>{composedText}</span>
      <ScriptCursor x={lineMargin + getScriptTextWidth(composedText)} />
    </div>
  )
}
