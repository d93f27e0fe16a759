/*
 * Lets the user rename a voice, change its options and hear the result before saving it or
 * leaving. The draft name and options live in local state, seeded from the voice and its provider
 * config. The strategy chosen from that config yields the schema that shapes the option rows, and
 * turns the draft into the config that the preview plays. Edits come back from the options editor
 * through the state setters, and the parent learns of them when the save button hands over the
 * draft.
 */
import { useState } from 'react'
import { strings } from '../../../../resources/strings'
import { ButtonElement } from '../../../../stylekit/ButtonElement'
import { ArrowLeft16x16Glyph } from '../../../../stylekit/glyphs'
import { getVoiceName } from '../../../../voice/catalog/filterVoices'
import { getPreviewText } from '../../../../voice/catalog/voiceDisplayData'
import {
  isCloneVoiceSummary,
  isCustomVoiceSummary,
  type TtsVoiceSummary,
} from '../../../../voice/lists/TtsVoiceSummary'
import {
  createStrategyFromProviderConfig,
  getOptionsFromConfig,
} from '../../../../voice/strategies/strategySelection'
import type { TtsProviderConfig } from '../../../../voice/strategies/TtsProviderStrategy'
import {
  areOptionsEqual,
  getDefaultsForSchema,
  type VoiceOptions,
} from '../../../../voice/strategies/voiceOptions'
import { UserAvatar } from '../../clones/cloneStepParts'
import {
  CtaMainButtonText,
  MainButton,
  MainButtonText,
  PanelFooter,
  PanelHeader,
} from '../../parts/panelParts'
import { PreviewAudioButton } from '../PreviewAudioButton'
import styles from './editVoice.module.css'
import { GenerateAudioVoiceOptionsEditor } from './GenerateAudioVoiceOptionsEditor'

interface GenerateAudioEditVoiceViewProps {
  voice: TtsVoiceSummary
  /** The base language of its preview. */
  language: string
  /**
   * Decides the provider strategy as well as the options that the draft starts from and is
   * compared with.
   */
  initialConfig: TtsProviderConfig
  onExit: () => void
  /**
   * Gets the name without surrounding spaces.
   */
  onSave: (voice: TtsVoiceSummary, options: VoiceOptions, name: string) => void
  onDelete: (voice: TtsVoiceSummary) => void
}

const texts = strings.generateAudio

/** A voice's name and options, which can be heard and saved as a custom voice. Cancelling drops them. */
export function GenerateAudioEditVoiceView(props: GenerateAudioEditVoiceViewProps) {
  const { voice, language, initialConfig } = props
  const initialName = getVoiceName(voice)
  const initialOptions = getOptionsFromConfig(initialConfig)
  // React reads these initial values on the first render alone. Another voice passed to the same
  // mounted instance would keep the previous draft, so the view has to be mounted anew for it.
  const [name, setName] = useState(initialName)
  const [options, setOptions] = useState(initialOptions)

  const strategy = createStrategyFromProviderConfig(initialConfig)
  const schema = strategy.buildOptionsSchema(voice)
  // Spaces around the name count neither as a change nor as a name. With the initial name "Mine",
  // typing " Mine " leaves saving disabled unless the options differ, and "   " disables it even
  // when they do.
  const trimmedName = name.trim()
  const canSave =
    trimmedName !== '' && (trimmedName !== initialName || !areOptionsEqual(options, initialOptions))

  // The editor gets the draft merged with the schema so that its rows all have a value, while
  // saving and previewing use the draft itself. The first option change writes the merged set back
  // into the draft.
  return (
    <>
      <PanelHeader>
        <ButtonElement className={styles.cancel} autoFocus={true} onClick={props.onExit}>
          <ArrowLeft16x16Glyph fill="white" />
          {strings.cancel}
        </ButtonElement>
      </PanelHeader>
      <div className={styles.settings}>
        {isCloneVoiceSummary(voice) && <UserAvatar className={styles.picture} size="mediumLarge48" />}
        <GenerateAudioVoiceOptionsEditor
          name={name}
          initialName={initialName}
          schema={schema}
          options={getDefaultsForSchema(options, schema)}
          onNameChange={setName}
          onOptionsChange={setOptions}
        />
      </div>
      <PanelFooter className={styles.buttons}>
        <div>
          {voice.kind !== 'stock' && (
            <MainButton onClick={() => props.onDelete(voice)}>
              <MainButtonText className={styles.warning}>{texts.deleteCustomVoiceButton}</MainButtonText>
            </MainButton>
          )}
        </div>
        <MainButton disabled={!canSave} onClick={() => props.onSave(voice, options, trimmedName)}>
          <CtaMainButtonText>
            {isCustomVoiceSummary(voice) ? texts.saveChanges : texts.saveCustomVoiceButton}
          </CtaMainButtonText>
        </MainButton>
        <PreviewAudioButton
          ttsParameters={strategy.buildConfig(voice, language, options)}
          previewId={voice.id}
          selectedVoiceName={voice.metadata.displayName}
          textToPreview={getPreviewText(language)}
        />
      </PanelFooter>
    </>
  )
}
