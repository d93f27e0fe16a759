import { memo } from 'react'
import { sendLocalCommand } from '../../../foundation/commands/commandBus'
import { classNames } from '../../../foundation/screen/interfaceConstants'
import { emptySections } from '../../../model/transcript/lines/SectionGeometry'
import { strings } from '../../../resources/strings'
import { setScriptBubbleWidth, useUiOptionsStore } from '../../../stores/useUiOptionsStore'
import { useWindowDimensions } from '../../../stores/useWindowDimensions'
import { getSectionWidth } from '../../../views/document/list/listLayout'
import { CreateFlyoutButton } from '../../../views/scenes/CreateFlyoutButton'
import { EmptyScriptBubble } from '../../../views/scenes/EmptyScriptBubble'
import { ImportGlyph, MicrophoneGlyph } from '../../../views/scenes/emptySceneGlyphs'
import { CommandButton } from '../../controls/CommandButton'
import { HelpPopover } from '../../help/HelpPopover'
import styles from './EmptyScriptPanelContents.module.css'
import { DropZonePicture } from './emptyProjectPictures'

const texts = strings.emptyProject
const fromTheStart: [seconds: number] = [0]

/** The ways to begin: write, record, or bring a file. */
export const EmptyScriptPanelContents = memo(function EmptyScriptPanelContents() {
  // As wide as the first scene will be.
  const bubbleWidth = useUiOptionsStore(state => getSectionWidth(state.scriptBubbleWidth))
  const isLowWindow = useWindowDimensions(state => state.emptyScriptButtonsLocation === 'emptyScene')
  return (
    <div ref={observeWidth} className={styles.area}>
      <div className={styles.firstRow}>
        <CreateFlyoutButton index={0} section={emptySections[0]} isRecordingInSection={false} />
        {bubbleWidth > 0 && (
          <HelpPopover location="scripting">
            <EmptyScriptBubble width={bubbleWidth} onClick={() => sendLocalCommand('toggleScriptingMode')}>
              {isLowWindow && <EmptyScriptButtons className={styles.smallButtons} />}
            </EmptyScriptBubble>
          </HelpPopover>
        )}
      </div>
      {!isLowWindow && (
        <div className={styles.otherWays}>
          <div className={styles.separator}>{texts.or}</div>
          <HelpPopover location="fileDropZone">
            <DropZonePicture className={styles.dropZone} />
          </HelpPopover>
          <EmptyScriptButtons className={styles.largeButtons} />
        </div>
      )}
    </div>
  )
})

function EmptyScriptButtons({ className }: { className?: string }) {
  return (
    <div className={`${styles.buttons} ${className}`}>
      <CommandButton command="record" commandArguments={fromTheStart} buttonType="dark">
        <MicrophoneGlyph />
        <span className={classNames.testClasses.mainPanelAreaStartRecordingText}>
          {texts.recordButtonText}
        </span>
      </CommandButton>
      <CommandButton command="importFile" buttonType="dark">
        <ImportGlyph />
        {texts.importButtonText}
      </CommandButton>
    </div>
  )
}

function observeWidth(area: HTMLDivElement) {
  // At once too, or the first frame would lack the bubble.
  setScriptBubbleWidth(area.clientWidth)
  const observer = new ResizeObserver(([{ contentRect }]) => setScriptBubbleWidth(contentRect.width))
  observer.observe(area)
  return () => observer.disconnect()
}
