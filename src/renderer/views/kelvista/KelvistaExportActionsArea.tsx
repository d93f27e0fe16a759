import type { ComponentType } from 'react'
import { SelectionBox } from '../../chrome/controls/SelectionBox'
import type { ExportAction } from '../../export/kelvista/options/KelvistaSyncOptions'
import { updateAction, useKelvistaExportStore } from '../../export/kelvista/options/useKelvistaExportStore'
import { strings } from '../../resources/strings'
import styles from './kelvistaOptions.module.css'
import {
  SvgEditKelvistaTimeline,
  SvgMediaBinAudio,
  SvgTimelineAudio,
  SvgVideoToAudio,
} from './kelvistaPictures'

const texts = strings.exportKelvista

const exportUiInfo: Record<ExportAction, [picture: ComponentType, header: string, description: string]> = {
  'edit-timeline': [SvgEditKelvistaTimeline, texts.editKelvistaTimeline1, texts.editKelvistaTimeline2],
  'send-to-media-bin': [SvgMediaBinAudio, texts.addToMediaBin1, texts.addToMediaBin2],
  'send-to-timeline': [SvgTimelineAudio, texts.addToTimeline1, texts.addToTimeline2],
  'edit-audio-media-only': [SvgTimelineAudio, texts.editAudioMediaOnly1, texts.editAudioMediaOnly2],
  'edit-media-only': [SvgVideoToAudio, texts.editMedia1, texts.editMedia2],
}

/** A tile for each thing that the video editor can be asked to do. */
export function KelvistaExportActionsArea({ height }: { height: number }) {
  const offered = useKelvistaExportStore(state => state.availableActions)
  const chosen = useKelvistaExportStore(state => state.exportAction)
  return (
    <div className={styles.actions} style={{ height }}>
      {offered.map(({ action, disabled, overlayText }) => {
        const [picture, header, description] = exportUiInfo[action]
        return (
          <SelectionBox
            key={action}
            ImageComponent={picture}
            headerText={header}
            descriptionText={description}
            isSelected={action === chosen}
            isDisabled={disabled}
            disabledOverlay={<span className={styles.overlay}>{overlayText}</span>}
            onClick={() => updateAction(action)}
          />
        )
      })}
    </div>
  )
}
