import { DropdownList } from '../../../chrome/controls/dropdown/Dropdown'
import { LineDrawing } from '../../../chrome/pictures/LineDrawing'
import { strings } from '../../../resources/strings'
import { ButtonElement } from '../../../stylekit/ButtonElement'
import { type TtsOutputQuality, ttsOutputFormatOptions } from '../../../voice/strategies/outputQualities'
import type { TtsOutputFormat } from '../../../voice/strategies/TtsProviderStrategy'
import styles from './GenerateAudioPanel.module.css'

interface AudioQualityDropdownProps {
  outputFormat: TtsOutputFormat
  onChange: (outputFormat: TtsOutputFormat) => void
}

const texts = strings.generateAudio.quality
const qualities = Object.keys(ttsOutputFormatOptions) as TtsOutputQuality[]

export function AudioQualityDropdown({ outputFormat, onChange }: AudioQualityDropdownProps) {
  return (
    <DropdownList
      options={[
        { id: 'header', label: texts.header, headerStyle: 'plain' },
        ...qualities.map(id => ({
          id,
          label: texts[id],
          isSelected: ttsOutputFormatOptions[id] === outputFormat,
        })),
      ]}
      onChange={id => onChange(ttsOutputFormatOptions[id as TtsOutputQuality])}
      openWidth={296}
      topGap={36}
      aria-label={texts.header}
      buttonElement={
        <ButtonElement className={styles.quality} title={texts.header} aria-haspopup="listbox">
          <GearGlyph />
        </ButtonElement>
      }
    />
  )
}

const GearGlyph = () => (
  <LineDrawing width={32} height={20} path="M10 4.2a5.8 5.8 0 1 0 0 11.6 5.8 5.8 0 0 0 0-11.6Z">
    <circle cx={10} cy={10} r={2} />
    <circle
      cx={10}
      cy={10}
      r={7.2}
      strokeWidth={2.8}
      strokeLinecap="butt"
      pathLength={16}
      strokeDasharray={1}
      strokeDashoffset={0.5}
    />
    <path d="M23.5 8h8l-4 5Z" fill="currentColor" stroke="none" />
  </LineDrawing>
)
