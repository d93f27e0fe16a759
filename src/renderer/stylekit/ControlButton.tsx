/*
 * Renders a themed push button, or an anchor with the same look when `href` is given. Given props
 * are laid over the defaults, the theme is settled by a hook, and the theme's colours and the
 * computed sizes become inline styles of the element. The style sheet reads the colours as custom
 * properties, which lets it handle hover and pressed states that inline styles can't express. Both
 * kinds of element share one set of attributes, classes and children and differ only in what is
 * native to each.
 */
import {
  type AnchorHTMLAttributes,
  type AriaAttributes,
  type AriaRole,
  type ButtonHTMLAttributes,
  type CSSProperties,
  type DOMAttributes,
  memo,
  type ReactElement,
  type Ref,
} from 'react'
import { definedFields } from '../foundation/values/definedFields'
import { type ButtonTheme, getButtonTheme } from './buttonThemes'
import styles from './ControlButton.module.css'
import {
  type ControlButtonShape,
  getBorderRadius,
  getButtonPadding,
  getContentType,
  getFlexDirection,
  getFontSize,
  getGap,
  getHeight,
  getWidth,
  usesV2Sizing,
} from './controlButtonSizing'
import {
  NvxButtonGlyphPlacement,
  NvxButtonLabelAlignment,
  NvxButtonRounding,
  NvxButtonSize,
  NvxButtonType,
  type NvxThemeNameV1V2,
} from './enumerations'
import { getClassName } from './getClassName'
import { handleLinkClick } from './handleLinkClick'
import { useNvxsgTheme } from './useNvxsgTheme'

type ButtonOrLink = HTMLButtonElement | HTMLAnchorElement
type Events = Pick<
  DOMAttributes<ButtonOrLink>,
  'onClick' | 'onFocus' | 'onBlur' | 'onMouseEnter' | 'onMouseLeave' | 'onKeyDown' | 'onKeyUp'
>

interface ControlButtonProps extends Events {
  label?: string
  /** A second, smaller line. */
  secondaryLabel?: string
  glyph?: ReactElement
  glyphPlacement?: NvxButtonGlyphPlacement
  /**
   * Takes either a name of the enumeration or one of its values; the rendering code turns both
   * into an `alignItems` value.
   */
  labelAlign?: keyof typeof NvxButtonLabelAlignment | NvxButtonLabelAlignment
  buttonType?: NvxButtonType
  buttonSize?: NvxButtonSize
  buttonRounding?: NvxButtonRounding
  isSelected?: boolean
  /** Shows the pressed look permanently. */
  active?: boolean
  disabled?: boolean
  /** A hidden button keeps its place. */
  visible?: boolean
  isFullWidth?: boolean
  width?: string | number
  /** Makes the button a link. */
  href?: string
  openLinkInNewTab?: boolean
  themeName?: NvxThemeNameV1V2
  title?: string
  aria?: AriaAttributes & { role?: AriaRole }
  /** Deprecated in favour of `aria`. */
  ariaLabel?: string
  role?: AriaRole
  buttonId?: string
  type?: 'button' | 'submit' | 'reset'
  popoverTarget?: string
  testId?: string
  className?: string
  ref?: Ref<ButtonOrLink>
}

/**
 * `satisfies` checks the values but keeps the exact set of keys, from which `ResolvedProps`
 * derives the fields that are certain to be present. A default added here therefore makes its
 * field required there without further work.
 */
const defaultProps = {
  label: '',
  secondaryLabel: '',
  glyphPlacement: NvxButtonGlyphPlacement.left,
  labelAlign: NvxButtonLabelAlignment.center,
  buttonType: NvxButtonType.primary,
  buttonSize: NvxButtonSize.normal,
  buttonRounding: NvxButtonRounding.default,
  isSelected: false,
  active: false,
  disabled: false,
  visible: true,
  isFullWidth: false,
  openLinkInNewTab: false,
} satisfies ControlButtonProps

type ResolvedProps = ControlButtonProps & Required<Pick<ControlButtonProps, keyof typeof defaultProps>>

/** The colours of each state travel to the style sheet as variables of the element. */
function themeVariables(theme: ButtonTheme, isFloating: boolean): CSSProperties {
  const { background, color, shadow, outline } = theme
  // A colour of "none" must yield a bare `none`, because "1px solid none" is not a valid outline
  // and the browser would drop it.
  const line = (outlineColor: string) => (outlineColor === 'none' ? 'none' : `1px solid ${outlineColor}`)
  // A state without an outline of its own keeps the resting one: with a base of "red" and a hover
  // of "none" the hover outline is "1px solid red". Only when both are "none" is there no outline.
  const lineElseResting = (outlineColor: string) =>
    line(outlineColor === 'none' ? outline.base : outlineColor)
  // A floating button keeps its resting background, and the theme's hover and active backgrounds
  // colour the fill instead. With base A, hover B and text colour C, a floating button hovers with
  // background A and fill B, any other with background B and fill C.
  return {
    '--button-color': color,
    '--button-background': background.base,
    '--button-background-hover': isFloating ? background.base : background.hover,
    '--button-background-active': isFloating ? background.base : background.active,
    '--button-fill': color,
    '--button-fill-hover': isFloating ? background.hover : color,
    '--button-fill-active': isFloating ? background.active : color,
    '--button-shadow': shadow.base,
    '--button-shadow-hover': shadow.hover,
    '--button-shadow-active': shadow.active,
    '--button-outline': line(outline.base),
    '--button-outline-hover': lineElseResting(outline.hover),
    '--button-outline-active': lineElseResting(outline.active),
  } as CSSProperties
}

function shapeStyle(shape: ControlButtonShape): CSSProperties {
  // A flex value of `none` stops the button from growing or shrinking in a flex row, whereas a
  // full-width one takes up the free space. The minimum height applies only to the "auto" size,
  // and the square ratio only to circular rounding.
  return {
    flexDirection: getFlexDirection(shape.glyphPlacement),
    gap: getGap(shape),
    padding: getButtonPadding(shape),
    width: getWidth(shape),
    height: getHeight(shape),
    minHeight: shape.buttonSize === 'auto' ? '2rem' : undefined,
    aspectRatio: shape.buttonRounding === 'circle' ? '1 / 1' : undefined,
    flex: shape.isFullWidth ? '1 1 auto' : 'none',
    borderRadius: getBorderRadius(shape),
    fontSize: getFontSize(shape),
  }
}

function warnAboutProps({ label, title, ariaLabel }: ControlButtonProps): void {
  // The label defaults to an empty string, so a button with only a glyph needs a title to avoid
  // the warning. An empty title counts as given, since only its type is tested. The check runs on
  // each render.
  if (!label && typeof title !== 'string') {
    console.warn('Either the prop `title` or `label` should be specified.')
  }
  if (ariaLabel) console.warn('ariaLabel is deprecated. Use aria instead.')
}

/**
 * `memo` compares props shallowly, so a caller that creates a new glyph element, `aria` object or
 * handler on each render makes this run each time. `ref` is read like any other prop.
 */
function ControlButtonElement(givenProps: ControlButtonProps) {
  // The given fields come second so that they override the defaults.
  const props = { ...defaultProps, ...definedFields(givenProps) } as ResolvedProps
  const { label, secondaryLabel, glyph, buttonType, className, href, onClick } = props
  const themeName = useNvxsgTheme(props.themeName)
  warnAboutProps(props)

  const theme = getButtonTheme(themeName, buttonType, props.isSelected)
  const labelAlign = props.labelAlign as keyof typeof NvxButtonLabelAlignment
  // `aria` is spread after `aria-label` and `role`, so its entries win over the separate
  // `ariaLabel` and `role` props. `style` comes last and is built here alone.
  const attributes = {
    id: props.buttonId,
    title: props.title,
    'data-test-id': props.testId,
    onFocus: props.onFocus,
    onBlur: props.onBlur,
    onMouseEnter: props.onMouseEnter,
    onMouseLeave: props.onMouseLeave,
    onKeyDown: props.onKeyDown,
    onKeyUp: props.onKeyUp,
    'aria-label': props.ariaLabel,
    role: props.role,
    ...props.aria,
    style: {
      ...themeVariables(theme, buttonType === 'floating'),
      ...shapeStyle({
        ...props,
        contentType: getContentType(label, glyph),
        hasSecondaryLabel: secondaryLabel !== '',
        useV2Sizing: usesV2Sizing(themeName),
      }),
      visibility: props.visible ? undefined : 'hidden',
    } satisfies CSSProperties,
  }
  const classes = [
    styles.button,
    props.active && styles.forcedActive,
    props.disabled && styles.disabled,
    buttonType === 'glass' && styles.glass,
  ]
  // The element's own name differs between link and button, while the state classes are the same;
  // false entries are filtered out before joining.
  const classNameWith = (ownName: string) =>
    [getClassName(className, undefined, ownName), ...classes.filter(Boolean)].join(' ')
  const part = (name: string, ...own: (string | undefined)[]) =>
    [getClassName(className, name), ...own].filter(Boolean).join(' ')

  const children = (
    <>
      {glyph && <span className={part('glyph-styled', styles.glyph)}>{glyph}</span>}
      {(label || secondaryLabel) && (
        <span
          className={styles.labels}
          style={{ alignItems: NvxButtonLabelAlignment[labelAlign] ?? labelAlign }}
        >
          {label && <span className={part('button-label', styles.label)}>{label}</span>}
          {secondaryLabel && (
            <span className={part('secondary-label', styles.label, styles.secondaryLabel)}>
              {secondaryLabel}
            </span>
          )}
        </span>
      )}
    </>
  )

  // An empty `href` counts as none and gives a button. Anchors have no native `disabled`
  // attribute, so that state is told through `aria-disabled` and a tab index of -1. Where a value
  // is `undefined`, React leaves the attribute out.
  if (href) {
    return (
      <a
        {...(attributes as AnchorHTMLAttributes<HTMLAnchorElement>)}
        ref={props.ref as Ref<HTMLAnchorElement>}
        className={classNameWith('styled-button-anchor')}
        href={href}
        aria-disabled={props.disabled || undefined}
        tabIndex={props.disabled ? -1 : undefined}
        target={props.openLinkInNewTab ? '_blank' : undefined}
        rel={props.openLinkInNewTab ? 'noopener noreferrer' : undefined}
        onClick={event => handleLinkClick(event, onClick, props.openLinkInNewTab)}
      >
        {children}
      </a>
    )
  }
  // `type`, `popoverTarget` and the native `disabled` exist only on this branch; a link ignores
  // the first two.
  return (
    <button
      {...(attributes as ButtonHTMLAttributes<HTMLButtonElement>)}
      ref={props.ref as Ref<HTMLButtonElement>}
      className={classNameWith('styled-button')}
      type={props.type}
      disabled={props.disabled}
      popoverTarget={props.popoverTarget}
      onClick={onClick}
    >
      {children}
    </button>
  )
}
ControlButtonElement.displayName = 'ControlButton'

/** The kit's push button: a label, a glyph or both, or a link that looks like one. */
export const ControlButton = Object.assign(memo(ControlButtonElement), {
  displayName: 'ControlButton',
  nvxsgDefaultProps: defaultProps,
})
