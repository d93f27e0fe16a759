import { type ReactNode, useState } from 'react'
import { CommandButton } from '../chrome/controls/CommandButton'
import { DropdownList, type DropdownOption } from '../chrome/controls/dropdown/Dropdown'
import { DropdownListItem } from '../chrome/controls/dropdown/DropdownListItem'
import { FilterButton } from '../chrome/controls/filter/FilterButton'
import type { FilterConfig } from '../chrome/controls/filter/filters'
import { HelpWithHoverPopup } from '../chrome/controls/HelpWithHoverPopup'
import { HorizontalSliderWithNumericControl } from '../chrome/controls/HorizontalSliderWithNumericControl'
import { NumberInput } from '../chrome/controls/NumberInput'
import { SelectionBox } from '../chrome/controls/SelectionBox'
import { StyledCheckbox } from '../chrome/controls/StyledCheckbox'
import { StyledRadioButton } from '../chrome/controls/StyledRadioButton'
import { ToggleSwitch } from '../chrome/controls/ToggleSwitch'
import { DarkPanelWithActions } from '../chrome/dialogs/DarkPanelWithActions'
import { DarkTextInput } from '../chrome/dialogs/DarkTextInput'
import { DialogButton } from '../chrome/dialogs/DialogButton'
import { OneScenePicture, SmartScenesPicture, SparkleGlyph } from '../chrome/pictures/importPictures'
import { ProgressBar } from '../chrome/progress/ProgressBar'
import { palette } from '../resources/palette'
import { SimpleButton } from '../stylekit/SimpleButton'
import styles from './Gallery.module.css'
import { ScrollingList } from './ScrollingList'

const { generateAudioVoiceOptionsEditor: sliderColors } = palette.createPanel

/** The application's own controls, which know no themes. */
export function ApplicationControls() {
  return (
    <section
      className={`${styles.panel} ${styles.applicationPanel}`}
      id="application"
      aria-label="Application controls"
    >
      <h2>Application controls</h2>
      <h3>Buttons</h3>
      <PlainButtons />
      <div className={styles.columns}>
        <Example title="Lists">
          <Lists />
          <ScrollingList />
        </Example>
        <Example title="Switches and numbers">
          <Switches />
          <Numbers />
        </Example>
        <Example title="Rows of a list">
          <div className={styles.rows}>
            {options.map(option => (
              <DropdownListItem
                key={option.id}
                option={option}
                isSelectable={true}
                hasDivider={Boolean(option.isSectionStart)}
                onChoose={() => {}}
              />
            ))}
          </div>
        </Example>
        <Example title="Tiles">
          <Tiles />
        </Example>
        <Example title="Progress">
          <ProgressBar value={35} isActive={true} estimatedFinish={Date.now() + 150_000} aria-label="Known" />
          <br />
          <ProgressBar value={null} isActive={true} estimatedFinish={null} aria-label="Unknown" />
        </Example>
        <Example title="Panel">
          <Panel />
        </Example>
      </div>
    </section>
  )
}

function Example({ title, children }: { title: string; children: ReactNode }) {
  return (
    <div>
      <h3>{title}</h3>
      {children}
    </div>
  )
}

function PlainButtons() {
  const types = ['dark', 'dark-solid', 'red', 'light', 'transparent']
  return (
    <div className={styles.row}>
      {types.map(type => (
        <SimpleButton key={type} buttonType={type} tooltip={type}>
          {type}
        </SimpleButton>
      ))}
      <SimpleButton bordered={true}>bordered</SimpleButton>
      <SimpleButton buttonType="dark" isDisabled={true}>
        disabled
      </SimpleButton>
      <CommandButton command="togglePlayPause" buttonType="dark">
        Play
      </CommandButton>
      <CommandButton command="undo" buttonType="dark">
        Undo
      </CommandButton>
      <HelpWithHoverPopup>
        {'Explains a setting.\n\nLine breaks are kept, and long lines wrap.'}
      </HelpWithHoverPopup>
    </div>
  )
}

const languages = Array.from({ length: 40 }, (_, index) => ({
  id: `${index}`,
  label: `Language ${index + 1}`,
}))
const options: DropdownOption[] = [
  { id: 'edits', label: 'Suggested edits', headerStyle: 'plain' },
  { id: 'all', label: 'All words', isSelected: true, hotkey: 'Ctrl + A' },
  { id: 'fillers', label: 'Filler words', colorCode: 'filler-word', badgeText: 12 },
  { id: 'new', label: 'Repeats', colorCode: 'new', badgeText: 'New' },
  {
    id: 'pauses',
    label: 'Pauses',
    isSectionStart: true,
    subOptions: [
      { id: 'short', label: 'Short ones' },
      { id: 'long', label: 'Long ones', isSectionStart: true },
    ],
  },
  { id: 'languages', label: 'Of a language', subOptions: languages },
  { id: 'remove', label: 'Remove everything', colorCode: 'highlighted' },
  { id: 'never', label: 'Not available', disabled: true },
]

function Lists() {
  const [selected, setSelected] = useState('all')
  const markSelected = (option: DropdownOption): DropdownOption => ({
    ...option,
    isSelected: option.id === selected,
    subOptions: option.subOptions?.map(markSelected),
  })
  return (
    <div className={styles.row}>
      <DropdownList
        options={options.map(markSelected)}
        onSelectShouldClose={id => id !== 'short'}
        openWidth={230}
        alignment="top-left"
        aria-label="Words"
        // It may return something: arrow functions do.
        onIsOpenChange={isOpen => isOpen}
        onChange={setSelected}
      />
      <DropdownList
        options={languages}
        selectedTitle="Long list"
        aria-label="Languages"
        onChange={setSelected}
      />
      <DropdownList options={options} isDisabled={true} aria-label="Disabled" onChange={setSelected} />
    </div>
  )
}

function Tiles() {
  const [isOne, setIsOne] = useState(true)
  return (
    <div className={styles.tiles}>
      <SelectionBox
        ImageComponent={OneScenePicture}
        headerText="One Scene"
        descriptionText="Selected or not"
        isSelected={isOne}
        onClick={() => setIsOne(!isOne)}
      />
      <SelectionBox
        ImageComponent={SmartScenesPicture}
        headerText="Smart Scenes"
        HeaderGlyph={SparkleGlyph}
        descriptionText="Disabled"
        isSelected={false}
        isDisabled={true}
        disabledOverlay="Needs a connection"
        onClick={() => {}}
      />
    </div>
  )
}

function Switches() {
  const [isOn, setIsOn] = useState(true)
  const toggle = () => setIsOn(!isOn)
  const colors = {
    backgroundColorOnStart: palette.createPanel.applyToEntireProjectToggle.start,
    backgroundColorOnEnd: palette.createPanel.applyToEntireProjectToggle.end,
  }
  return (
    <div className={styles.row}>
      <ToggleSwitch {...colors} isChecked={isOn} onChange={toggle} tooltip="Apply to entire project" />
      <ToggleSwitch {...colors} isChecked={!isOn} onChange={toggle} tooltip="The opposite" />
      <ToggleSwitch {...colors} isChecked={true} onChange={toggle} tooltip="Disabled" disabled={true} />
      <span className={styles.labelled}>
        <StyledCheckbox
          sharedId="check"
          isChecked={isOn}
          onChange={toggle}
          borderColor="white"
          backgroundColor="transparent"
        />
        <label htmlFor="check">Check box</label>
      </span>
      <span className={styles.labelled}>
        <StyledRadioButton sharedId="radio" isChecked={isOn} onChange={toggle} />
        <label htmlFor="radio">Radio</label>
      </span>
      <FilterButton config={filters} initialValues={noGender} onFilterChange={() => {}} />
    </div>
  )
}

const noGender = { gender: '' }
const filters: FilterConfig = {
  strings: { filterButtonAriaLabel: 'Filter button', clearAllLabel: 'Clear All' },
  sections: {
    gender: {
      type: 'radio',
      label: 'GENDER',
      defaultValue: 'all',
      columns: 3,
      options: [
        { label: 'All', value: 'all' },
        { label: 'Feminine', value: 'feminine' },
        { label: 'Masculine', value: 'masculine' },
      ],
    },
    style: {
      type: 'checkbox',
      label: 'STYLE',
      defaultValue: [],
      options: ['Calm', 'Cheerful', 'Formal', 'Friendly'].map(label => ({
        label,
        value: label.toLowerCase(),
      })),
    },
    language: {
      type: 'dropdown',
      label: 'LANGUAGE',
      defaultValue: 'any',
      widthPx: 200,
      options: [
        { label: 'Any language', value: 'any' },
        { label: 'English', value: 'en' },
      ],
    },
  },
}

function Numbers() {
  const [speed, setSpeed] = useState(1.25)
  const [count, setCount] = useState(40)
  return (
    <>
      <br />
      <HorizontalSliderWithNumericControl
        min={0.5}
        max={2}
        value={speed}
        onChange={setSpeed}
        activeStartColor={sliderColors.numericSliderBlue.start}
        activeEndColor={sliderColors.numericSliderBlue.end}
        aria={{ 'aria-label': 'Speed' }}
      />
      <br />
      <HorizontalSliderWithNumericControl
        min={0}
        max={100}
        step={10}
        value={count}
        onChange={setCount}
        activeStartColor={sliderColors.numericSliderOrange.start}
        activeEndColor={sliderColors.numericSliderOrange.end}
        aria={{ 'aria-label': 'Stability' }}
      />
      <br />
      <span className={styles.labelled}>
        <NumberInput
          value={count}
          onChange={setCount}
          min={0}
          max={100}
          width={64}
          height={32}
          aria-label="Count"
        />
        <output aria-label="Reported">{count}</output>
      </span>
    </>
  )
}

function Panel() {
  const [text, setText] = useState('Custom word')
  return (
    <div style={{ borderRadius: 16, background: palette.modalDarkBackground }}>
      <DarkPanelWithActions
        panelWidth="100%"
        isWarning={true}
        title="Third-Party Plugin Warning"
        subtitle="Plugins from other makers can pose a risk. Continue only if you trust their source."
        infoButton={<DialogButton text="Learn More" onClick={() => {}} />}
        buttons={[
          <DialogButton key="cancel" text="Cancel" onClick={() => {}} />,
          <DialogButton key="ok" text="Continue" textColor="yellow" onClick={() => {}} />,
        ]}
      >
        <DarkTextInput
          aria-label="Text"
          value={text}
          onChange={event => setText(event.currentTarget.value)}
        />
      </DarkPanelWithActions>
    </div>
  )
}
