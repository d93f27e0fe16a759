import {
  type CSSProperties,
  type HTMLAttributes,
  type MouseEvent,
  memo,
  type ReactNode,
  useEffect,
  useRef,
} from 'react'
import { definedFields } from '../foundation/values/definedFields'
import { announce } from './announce'
import styles from './BasicModal.module.css'
import {
  ModalLoadingSpinner,
  ModalV2HeaderContainer,
  PanelHeader,
  PanelTitle,
} from './BasicModalSharedElements'
import { basicModalThemes } from './basicModalThemes'
import { ControlButton } from './ControlButton'
import type { NvxThemeNameV1V2 } from './enumerations'
import { getClassName } from './getClassName'
import { Close16x16Glyph } from './glyphs'
import { NvxStyles } from './NvxStyles'
import { useBackdropPress } from './useBackdropPress'
import { useFocusTrap } from './useFocusTrap'
import { useNvxsgTheme } from './useNvxsgTheme'

export interface BasicModalProps {
  children?: ReactNode
  className?: string
  /** The tooltip of the close button. */
  closeContent?: string
  containToViewport?: boolean
  enableFocusTrap?: boolean
  headerVisible?: boolean
  height?: string | number
  isLoading?: boolean
  offsetTop?: string | number
  /** Without it there is no close button, and the backdrop does not close. */
  onClose?: (event: MouseEvent) => void
  propagateMouseEvents?: boolean
  testId?: string
  themeName?: NvxThemeNameV1V2
  /** Shown in the header, and the name by which screen readers know the modal. */
  title?: string
  /** A hidden modal stays on the page. */
  visible?: boolean
  width?: string | number
  zIndex?: number | string
  hasLightBackground?: boolean
  /** Attributes, classes and event handlers that a caller adds to the window. Its header lies inside it too. */
  windowAttributes?: HTMLAttributes<HTMLDivElement>
}

const defaultProps = {
  closeContent: 'Close',
  containToViewport: true,
  enableFocusTrap: true,
  hasLightBackground: false,
  headerVisible: true,
  height: 'auto',
  isLoading: false,
  offsetTop: '10vh',
  propagateMouseEvents: false,
  title: 'Modal Title',
  visible: true,
  width: '28rem',
  zIndex: 10,
} satisfies BasicModalProps

type ResolvedProps = BasicModalProps & Required<Pick<BasicModalProps, keyof typeof defaultProps>>

function useOpeningSignals(title: string): void {
  const titleWhenPlaced = useRef(title)
  useEffect(() => {
    const name = titleWhenPlaced.current
    window.dispatchEvent(new Event(NvxStyles.events.modalOpenedOnPage))
    announce(`${name} modal has been opened`.trim())
    return () => announce(`${name} modal has been closed`.trim())
  }, [])
}

const stopPropagation = (event: MouseEvent) => event.stopPropagation()
const keepInside = { onClick: stopPropagation, onMouseDown: stopPropagation, onMouseUp: stopPropagation }

function ModalWindow(givenProps: BasicModalProps) {
  const props = { ...defaultProps, ...definedFields(givenProps) } as ResolvedProps
  const { className, headerVisible, onClose, testId, title, visible, zIndex } = props
  const themeName = useNvxsgTheme(props.themeName)
  const theme = basicModalThemes[themeName]
  const focusGuard = useRef<HTMLDivElement>(null)
  const backdropPress = useBackdropPress(onClose)
  useFocusTrap(focusGuard, props.enableFocusTrap && visible, zIndex)
  useOpeningSignals(title)

  const part = (name: string, style?: string) =>
    [getClassName(className, name), style].filter(Boolean).join(' ')

  const closeButton = onClose && (
    <ControlButton
      className={getClassName(className, 'close')}
      buttonType="tertiary"
      themeName={themeName}
      glyph={<Close16x16Glyph />}
      title={props.closeContent}
      testId={testId ? `${testId}-close-button` : ''}
      onClick={onClose}
    />
  )
  const panelHeader = (
    <PanelHeader className={part('header')} theme={theme.header} zIndex={zIndex} extraLeftPadding={true}>
      <PanelTitle className={part('title')}>{title}</PanelTitle>
      {closeButton}
    </PanelHeader>
  )
  const emptyHeader = closeButton && (
    <div className={part('empty-header', styles.emptyHeader)} style={{ zIndex }}>
      {closeButton}
    </div>
  )
  const header = headerVisible ? panelHeader : emptyHeader

  const windowClasses = [styles.window, visible && styles.visible, props.windowAttributes?.className]
  const windowStyle: CSSProperties = {
    width: props.width,
    height: props.height,
    maxWidth: props.containToViewport ? '95%' : 'none',
    marginTop: props.offsetTop || 0,
    background: theme.window.background,
    color: theme.window.color,
    boxShadow: theme.window.shadow,
  }
  return (
    <div
      className={[
        getClassName(className, undefined, 'container'),
        styles.backdrop,
        props.hasLightBackground && styles.lightBackground,
      ]
        .filter(Boolean)
        .join(' ')}
      data-test-id={testId}
      style={{ zIndex, color: NvxStyles.color.text.mediumDark, visibility: visible ? undefined : 'hidden' }}
      {...backdropPress}
    >
      <div
        className={`${getClassName(className, 'focus-lock', 'focus-guard')} ${styles.focusGuard}`}
        ref={focusGuard}
      >
        <div
          role="dialog"
          aria-modal={true}
          aria-label={title || undefined}
          {...props.windowAttributes}
          className={part('modal', windowClasses.filter(Boolean).join(' '))}
          style={windowStyle}
          {...(props.propagateMouseEvents ? undefined : keepInside)}
        >
          {header && theme.header.useNewHeader ? (
            <ModalV2HeaderContainer isPadded={headerVisible} zIndex={zIndex}>
              {header}
            </ModalV2HeaderContainer>
          ) : (
            header
          )}
          <div className={part('body', styles.body)} aria-busy={props.isLoading || undefined}>
            {props.children}
            {props.isLoading && (
              <ModalLoadingSpinner
                className={className}
                theme={theme}
                themeName={themeName}
                headerVisible={headerVisible}
              />
            )}
          </div>
        </div>
      </div>
    </div>
  )
}

/** The kit's modal window over a dimmed page. */
export const BasicModal = Object.assign(memo(ModalWindow), {
  displayName: 'BasicModal',
  nvxsgDefaultProps: defaultProps,
})

/** The same modal over a grey backdrop. */
export function BasicModalWithLightBackground(props: BasicModalProps) {
  return <BasicModal {...props} hasLightBackground={true} />
}
