/*
 * Picks the controls that an effect's editor shows. An id that isFenraVST accepts gets its
 * prepared layout inside EffectEditor, and another id gets CustomEffect. The layouts are elements
 * built once when the module loads, by helpers that set dials, dropdowns and switches into tiles.
 * They carry parameter names but no effect id or value, which is why one element can serve two
 * effects.
 */
import type { ReactNode } from 'react'
import { type EffectTable, effects, isFenraVST, effectParameters as names } from '../../../../engine/effects'
import { eqBandIndices } from '../../../resources/effectLabels'
import { DropdownControl as Dropdown } from '../controls/DropdownControl'
import { RoundedSliderNumericControl as Dial } from '../controls/RoundedSliderNumericControl'
import { ToggleSwitchControl as Switch } from '../controls/ToggleSwitchControl'
import { CustomEffect } from './CustomEffect'
import { EffectEditor } from './EffectEditor'
import styles from './editors.module.css'

const ColorTile = ({ children }: { children: ReactNode }) => (
  <div className={styles.colorTile}>{children}</div>
)
const LowerRow = ({ children }: { children: ReactNode }) => <div className={styles.lowerRow}>{children}</div>

/**
 * Called as a plain function and not used as a component, so the Dial stands in the layout's own
 * tree, where a walk over the children can find it.
 */
const mainDial = (parameterName: string) => (
  <ColorTile>
    <Dial parameterName={parameterName} useLargeSize={true} />
  </ColorTile>
)

/** What most effects have: how much, in which way, how loud, and some switches. */
const usualLayout = (choice: string, ...switches: string[]) => (
  <>
    {mainDial(names.processing)}
    <ColorTile>
      <Dropdown parameterName={choice} />
      <LowerRow>
        <Dial parameterName={names.outputGain} />
        {switches.map(name => (
          <Switch key={name} parameterName={name} />
        ))}
      </LowerRow>
    </ColorTile>
  </>
)

const leveler = usualLayout(names.mode, names.emphasis, names.breathControl)

/**
 * The large dial is the output gain here, and the tile beside it holds two choices and no further
 * dial.
 */
const deClipper = (
  <>
    {mainDial(names.outputGain)}
    <ColorTile>
      <Dropdown parameterName={names.processingType} />
      <Dropdown parameterName={names.quality} />
    </ColorTile>
  </>
)

/**
 * Each band index adds a tile whose names are put together from it: index 2 reads type2,
 * frequency2, gain2 and q2, so a new index needs those four parameter names. Of a band's dials
 * only the gain is scaled to the processing amount.
 */
const equalizer = (
  <>
    {mainDial(names.processing)}
    <ColorTile>
      <LowerRow>
        <Dial parameterName={names.outputGain} />
        <Dial parameterName={names.shape} />
        <Switch parameterName={names.useMidFilter} />
      </LowerRow>
    </ColorTile>
    {eqBandIndices.map(band => (
      <ColorTile key={band}>
        <Dropdown parameterName={names[`type${band}`]} />
        <LowerRow>
          <Dial parameterName={names[`frequency${band}`]} />
          <Dial parameterName={names[`gain${band}`]} scaleToProcessing={true} />
          <Dial parameterName={names[`q${band}`]} />
        </LowerRow>
      </ColorTile>
    ))}
  </>
)

/**
 * An id that isFenraVST accepts needs an entry here, or its editor would open without controls.
 */
const layouts: EffectTable<ReactNode> = {
  [effects.noiseRemover]: usualLayout(names.frequencyFocus, names.humBuzzControl),
  [effects.dfnNoiseRemoval]: mainDial(names.amount),
  [effects.deEsser]: usualLayout(names.mode, names.intense, names.diff),
  [effects.voiceLeveler]: leveler,
  [effects.fenraVoiceLeveler]: leveler,
  [effects.reverbRemover]: usualLayout(names.frequencyFocus, names.autoGain),
  [effects.plosiveRemover]: usualLayout(names.mode, names.diff),
  [effects.deClipper]: deClipper,
  [effects.voiceEQ]: equalizer,
  [effects.fenraEQ]: equalizer,
}

/** The editor for an effect's id. */
export const EffectSwitch = ({ name }: { name: string }) =>
  isFenraVST(name) ? <EffectEditor>{layouts[name]}</EffectEditor> : <CustomEffect />
