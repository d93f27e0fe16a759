/*
 * Renders the editable name of a voice and one labelled row per schema field, with a slider, a
 * toggle or a dropdown depending on the field's type. It holds no state: values come in through
 * props and changes go out through callbacks, so the parent must feed them back for a control to
 * move. A row reports its own new value, which the editor merges into a copy of all options. The
 * name and the numeric rows also offer an undo button while they differ from their starting or
 * default value.
 */
import { DropdownList } from '../../../../chrome/controls/dropdown/Dropdown'
import { HorizontalSliderWithNumericControl } from '../../../../chrome/controls/HorizontalSliderWithNumericControl'
import { ToggleSwitch } from '../../../../chrome/controls/ToggleSwitch'
import { palette } from '../../../../resources/palette'
import sharedStyles from '../../../../resources/sharedStyles.module.css'
import { strings } from '../../../../resources/strings'
import { ButtonElement } from '../../../../stylekit/ButtonElement'
import { Undo16x16Glyph } from '../../../../stylekit/glyphs'
import {
  createDropdownOption,
  type VoiceOptionField,
  type VoiceOptions,
  type VoiceOptionsSchema,
} from '../../../../voice/strategies/voiceOptions'
import { VoiceTooltip } from '../list/VoiceItem'
import styles from './editVoice.module.css'

interface GenerateAudioVoiceOptionsEditorProps {
  name: string
  /**
   * What undo restores and what the name is compared with. The comparison is exact, so a single
   * added space already brings up the undo button.
   */
  initialName: string
  schema: VoiceOptionsSchema
  /** One for each key of the schema. */
  options: VoiceOptions
  onNameChange: (name: string) => void
  /**
   * Receives the complete set of options, not just the changed one. With { speed: 1, style: 0 },
   * moving speed to 1.2 reports { speed: 1.2, style: 0 }.
   */
  onOptionsChange: (options: VoiceOptions) => void
}

const texts = strings.generateAudio
const { speedSlider, generateAudioVoiceOptionsEditor: colors } = palette.createPanel
/**
 * Ties the label to its input. It is a constant, so two of these editors on one page would share
 * the id.
 */
const nameInputId = 'edit-voice-name-input'

/** The name, and a row for each option that the schema knows. */
export function GenerateAudioVoiceOptionsEditor(props: GenerateAudioVoiceOptionsEditorProps) {
  const { name, initialName, schema, options, onNameChange } = props
  return (
    <div className={styles.rows}>
      <div className={styles.row}>
        <label htmlFor={nameInputId}>{texts.voiceCloning.edit.nameLabel}</label>
        <input
          id={nameInputId}
          className={`${styles.name} ${sharedStyles.keyboardFocusOutlineStyling}`}
          aria-label={texts.voiceCloning.edit.nameInputAriaLabel}
          spellCheck={false}
          value={name}
          onChange={event => onNameChange(event.target.value)}
        />
        {name !== initialName && <UndoButton onClick={() => onNameChange(initialName)} />}
      </div>
      {Object.entries(schema).map(([key, field]) => (
        <OptionRow
          key={key}
          field={field}
          value={options[key]}
          onChange={value => props.onOptionsChange({ ...options, [key]: value })}
        />
      ))}
    </div>
  )
}

interface OptionProps {
  field: VoiceOptionField
  value: VoiceOptions[string]
  onChange: (value: VoiceOptions[string]) => void
}

function OptionRow(option: OptionProps) {
  // The undo button resets to the schema's default, not to the value the voice had when editing
  // began. With a default of 1 and an opening value of 1.5, the button is there from the start and
  // leads to 1.
  const { field, value, onChange } = option
  // Not every kind of field declares a tooltip, hence the check with "in" before reading it.
  // Without one, the label also goes without the style that marks it as explained.
  const tooltip = 'tooltip' in field ? field.tooltip : undefined
  return (
    // biome-ignore lint/a11y/useSemanticElements: a field set's legend can't be a cell of the row.
    <div className={styles.row} role="group" aria-label={field.label} aria-description={tooltip}>
      <div>
        <VoiceTooltip text={tooltip}>
          <span className={tooltip && styles.explained}>{field.label}</span>
        </VoiceTooltip>
      </div>
      <OptionControl {...option} />
      {field.type === 'numeric' && value !== field.default && (
        <UndoButton onClick={() => onChange(field.default)} />
      )}
    </div>
  )
}

/**
 * Picks the control by the type of the field. The value's own type isn't tied to the field's type,
 * so each case converts it for its control.
 */
function OptionControl({ field, value, onChange }: OptionProps) {
  switch (field.type) {
    // The slider's colors come from the field where it names them, and otherwise from the speed
    // slider, for start and end separately.
    case 'numeric':
      return (
        <HorizontalSliderWithNumericControl
          min={field.min}
          max={field.max}
          step={field.step}
          precisionLevel={field.precision}
          value={Number(value)}
          activeStartColor={field.activeStartColor ?? speedSlider.start}
          activeEndColor={field.activeEndColor ?? speedSlider.end}
          aria={{ 'aria-label': field.label }}
          onChange={onChange}
        />
      )
    // The new value is the inverse of the current one, without regard to what the switch reports.
    // An undefined value shows as off and becomes true when pressed.
    case 'boolean':
      return (
        <ToggleSwitch
          isChecked={Boolean(value)}
          backgroundColorOnStart={colors.speakerBoostToggle.start}
          backgroundColorOnEnd={colors.speakerBoostToggle.end}
          ariaLabel={field.label}
          onChange={() => onChange(!value)}
        />
      )
    // Choices are matched by strict equality, so one is marked as selected just when the value is
    // the very same string. With a single choice or none there is nothing to pick, and the list is
    // disabled.
    case 'select':
      return (
        <DropdownList
          options={field.options.map(option => createDropdownOption(option, option === value))}
          selectedTitle={String(value)}
          width={268}
          openWidth={268}
          alignment="top-left"
          maxHeight="300px"
          isDisabled={field.options.length <= 1}
          aria-label={field.label}
          onChange={onChange}
        />
      )
  }
}

/** It goes when it is pressed, so it leaves the focus with the row's own control. */
const UndoButton = ({ onClick }: { onClick: () => void }) => (
  <ButtonElement
    className={styles.undo}
    title={texts.ariaLabels.undoButtonAriaLabel}
    onClick={({ currentTarget }) => {
      // The first input inside the button's parent gets the focus. The button must therefore stay
      // a direct child of its row, next to the control; wrapped in another element, it would find
      // no input and the focus would be lost.
      currentTarget.parentElement?.querySelector('input')?.focus()
      onClick()
    }}
  >
    <Undo16x16Glyph fill="white" />
  </ButtonElement>
)
