/*
 * Maps a small set of button props onto a replaceable button component, translating `isDisabled`
 * to `disabled` and `tooltip` to the native `title`.
 */
import type { AriaAttributes, ComponentType, MouseEventHandler, ReactNode } from 'react'
import { ButtonElement, type ButtonElementProps } from './ButtonElement'

type Accessibility = Pick<
  AriaAttributes,
  'aria-label' | 'aria-labelledby' | 'aria-expanded' | 'aria-haspopup' | 'aria-pressed'
>

export interface SimpleButtonProps extends Accessibility {
  onClick?: MouseEventHandler<HTMLButtonElement>
  onMouseDown?: MouseEventHandler<HTMLButtonElement>
  buttonType?: string
  isDisabled?: boolean
  tabIndex?: number
  tooltip?: string
  centerContent?: boolean
  bordered?: boolean
  className?: string
  /** Takes the same properties as `ButtonElement`, which it replaces. */
  CustomButtonElement?: ComponentType<ButtonElementProps>
  children?: ReactNode
}

/** A plain button with a tooltip. */
export function SimpleButton({
  buttonType = 'transparent',
  isDisabled = false,
  tooltip,
  CustomButtonElement = ButtonElement,
  ...others
}: SimpleButtonProps) {
  // Handlers, accessibility attributes, class name and children all travel in `others`.
  // `CustomButtonElement` is taken out beforehand so that it doesn't reach the element as a prop.
  return <CustomButtonElement buttonType={buttonType} disabled={isDisabled} title={tooltip} {...others} />
}
