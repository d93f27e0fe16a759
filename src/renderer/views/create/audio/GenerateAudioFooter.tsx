import { ToggleSwitch } from '../../../chrome/controls/ToggleSwitch'
import { palette } from '../../../resources/palette'
import { strings } from '../../../resources/strings'
import { GenerateAudioGlyph, StyledAddAvatarIcon } from '../parts/flyoutGlyphs'
import { CtaMainButtonText, MainButton, MainButtonText, PanelFooter } from '../parts/panelParts'
import styles from './GenerateAudioPanel.module.css'

/** A button without its action is disabled. */
interface GenerateAudioFooterProps {
  applyToEntireProject: boolean
  onToggleEntireProject: () => void
  onGenerateAudio?: () => void
  onAddAvatar?: () => void
}

const texts = strings.generateAudio
const switchColors = palette.createPanel.applyToEntireProjectToggle

export function GenerateAudioFooter(props: GenerateAudioFooterProps) {
  return (
    <PanelFooter>
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the switch holds the input. */}
      <label className={styles.entireProject}>
        <ToggleSwitch
          isChecked={props.applyToEntireProject}
          onChange={props.onToggleEntireProject}
          backgroundColorOnStart={switchColors.start}
          backgroundColorOnEnd={switchColors.end}
          tooltip={texts.applyToEntireProject}
        />
        {texts.applyToEntireProject}
      </label>
      <MainButton disabled={!props.onGenerateAudio} onClick={props.onGenerateAudio}>
        <GenerateAudioGlyph />
        <CtaMainButtonText>{texts.generateAudioButton}</CtaMainButtonText>
      </MainButton>
      <MainButton disabled={!props.onAddAvatar} onClick={props.onAddAvatar}>
        <StyledAddAvatarIcon />
        <MainButtonText>{strings.create.addAvatar}</MainButtonText>
      </MainButton>
    </PanelFooter>
  )
}
