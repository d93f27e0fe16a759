import { Avatar } from '../stylekit/Avatar'
import { BasicModal, BasicModalWithLightBackground } from '../stylekit/BasicModal'
import { basicModalThemes } from '../stylekit/basicModalThemes'
import { ControlButton } from '../stylekit/ControlButton'
import { NvxAvatarSize, NvxButtonType, type NvxThemeNameV1V2 } from '../stylekit/enumerations'
import * as glyphs from '../stylekit/glyphs'
import { Spinner } from '../stylekit/Spinner'
import styles from './Gallery.module.css'

const { Edit16x16Glyph, MediaControlPlay16x16Glyph } = glyphs
const names = ['Ada Byron', 'Grace Hopper', 'Иван Петров', 'Łucja Żak', 'mail@example.org', 'Bo']

/** The style kit in one theme. */
export function KitTheme({ themeName }: { themeName: NvxThemeNameV1V2 }) {
  const { background, color } = basicModalThemes[themeName].window
  return (
    <section className={styles.panel} id={themeName} style={{ background, color }} aria-label={themeName}>
      <h2>{themeName}</h2>
      <ButtonStates themeName={themeName} />
      <ButtonShapes themeName={themeName} />

      <h3>Avatars</h3>
      <div className={styles.row}>
        {Object.values(NvxAvatarSize).map((size, index) => (
          <Avatar key={size} size={size} userDisplayName={names[index]} />
        ))}
      </div>

      <h3>Glyphs and spinner</h3>
      <div className={styles.row}>
        {Object.entries(glyphs).map(([name, Glyph]) => (
          <Glyph key={name} fill="currentColor" />
        ))}
        <div>
          <Spinner themeName={themeName} />
        </div>
      </div>

      <h3>Modals</h3>
      <Modals themeName={themeName} />
    </section>
  )
}

function ButtonStates({ themeName }: { themeName: NvxThemeNameV1V2 }) {
  return (
    <div className={styles.states}>
      {['', 'Resting', 'Hovered', 'Pressed', 'Selected', 'Disabled', 'Glyph'].map(state => (
        <span key={state}>{state}</span>
      ))}
      {Object.values(NvxButtonType).map(buttonType => {
        const look = { themeName, buttonType, label: 'Button' }
        return [
          <span key={buttonType}>{buttonType}</span>,
          <ControlButton key="resting" {...look} />,
          <span key="hovered" className={styles.hovered}>
            <ControlButton {...look} />
          </span>,
          <ControlButton key="pressed" {...look} active={true} />,
          <ControlButton key="selected" {...look} isSelected={true} />,
          <ControlButton key="disabled" {...look} disabled={true} />,
          <ControlButton
            key="glyph"
            themeName={themeName}
            buttonType={buttonType}
            buttonRounding="circle"
            title={buttonType}
            glyph={<MediaControlPlay16x16Glyph />}
          />,
        ]
      })}
    </div>
  )
}

function ButtonShapes({ themeName }: { themeName: NvxThemeNameV1V2 }) {
  const look = { themeName, buttonType: 'secondary' } as const
  const glyph = <Edit16x16Glyph />
  return (
    <>
      <h3>Sizes, roundings and contents</h3>
      <div className={styles.row}>
        <ControlButton {...look} buttonSize="small" label="Small" glyph={glyph} />
        <ControlButton {...look} buttonSize="normal" label="Normal" glyph={glyph} />
        <ControlButton {...look} buttonSize="large" label="Large" glyph={glyph} />
        <ControlButton {...look} buttonSize="auto" label="Auto" />
        <ControlButton {...look} buttonRounding="roundedEdges" label="Rounded" />
        <ControlButton {...look} label="Right" glyph={glyph} glyphPlacement="right" />
        <ControlButton {...look} label="Top" glyph={glyph} glyphPlacement="top" />
        <ControlButton {...look} label="Two lines" secondaryLabel="The second is smaller" labelAlign="left" />
        <ControlButton {...look} width={120} label="Too long for its width" />
        <ControlButton {...look} label="Link" href="#dawn" />
      </div>
    </>
  )
}

const doNothing = () => {}

function Modals({ themeName }: { themeName: NvxThemeNameV1V2 }) {
  const modal = { themeName, offsetTop: 24, width: 230, enableFocusTrap: false, onClose: doNothing }
  const body = <div style={{ padding: '1rem' }}>The body of the modal holds whatever its caller draws.</div>
  return (
    <div className={styles.columns}>
      <div className={styles.stage}>
        <BasicModal {...modal} title="With a header">
          {body}
        </BasicModal>
      </div>
      <div className={styles.stage}>
        <BasicModalWithLightBackground {...modal} title="Loading" isLoading={true}>
          {body}
        </BasicModalWithLightBackground>
      </div>
    </div>
  )
}
