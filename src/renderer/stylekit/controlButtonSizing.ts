import {
  NvxButtonContentType,
  type NvxButtonGlyphPlacement,
  type NvxButtonRounding,
  type NvxButtonSize,
  type NvxThemeNameV1V2,
} from './enumerations'
import { NvxStyles } from './NvxStyles'

/** What decides a button's measures. */
export interface ControlButtonShape {
  readonly buttonSize: NvxButtonSize
  readonly buttonRounding: NvxButtonRounding
  readonly contentType: NvxButtonContentType
  readonly glyphPlacement: NvxButtonGlyphPlacement
  readonly hasSecondaryLabel: boolean
  readonly isFullWidth: boolean
  readonly useV2Sizing: boolean
  readonly width?: string | number
}

const standardHeights = { small: '1.5rem', normal: '2rem', large: '3rem', auto: '2rem' } as const
const heightsWithSecondaryLabel = {
  small: '2.25rem',
  normal: '2.75rem',
  large: '3.75rem',
  auto: 'auto',
} as const

export function getContentType(label: string, glyph: unknown): NvxButtonContentType {
  if (!glyph) return NvxButtonContentType.text
  return label ? NvxButtonContentType.mixed : NvxButtonContentType.glyph
}

export function usesV2Sizing(themeName: NvxThemeNameV1V2): boolean {
  return themeName !== 'dawn' && themeName !== 'dusk'
}

function isStacked(placement: NvxButtonGlyphPlacement): boolean {
  return placement === 'top' || placement === 'bottom'
}

export function getButtonPadding(shape: ControlButtonShape): string {
  if (shape.contentType === 'glyph') return '0'
  const vertical = isStacked(shape.glyphPlacement) ? '0.5rem' : '0'
  const v2 = { small: '0.375rem', normal: '0.5rem', large: '1rem', auto: '0.5rem' }
  return `${vertical} ${shape.useV2Sizing ? v2[shape.buttonSize] : '0.75rem'}`
}

export function getGap({ useV2Sizing, buttonSize }: ControlButtonShape): string {
  const v2 = { small: '0.25rem', normal: '0.375rem', large: '0.5rem', auto: '0.375rem' }
  return useV2Sizing ? v2[buttonSize] : '0.5rem'
}

export function getFlexDirection(placement: NvxButtonGlyphPlacement) {
  return ({ left: 'row', right: 'row-reverse', top: 'column', bottom: 'column-reverse' } as const)[placement]
}

export function getHeight(shape: ControlButtonShape): string | number {
  const { buttonSize, contentType, glyphPlacement } = shape
  if (buttonSize === 'auto' || (contentType === 'mixed' && isStacked(glyphPlacement))) return 'auto'
  if (shape.buttonRounding === 'circle') return shape.width ?? 'auto'
  return (shape.hasSecondaryLabel ? heightsWithSecondaryLabel : standardHeights)[buttonSize]
}

export function getWidth(shape: ControlButtonShape): string | number {
  if (shape.isFullWidth) return '100%'
  if (shape.width !== undefined) return shape.width
  return shape.contentType === 'glyph' ? standardHeights[shape.buttonSize] : 'auto'
}

export function getBorderRadius({ buttonRounding, buttonSize }: ControlButtonShape): string {
  if (buttonRounding === 'circle') return '50%'
  if (buttonRounding === 'roundedEdges') return standardHeights[buttonSize]
  const { sm, md, xl } = NvxStyles.border.radius
  return { small: sm, normal: md, large: xl, auto: md }[buttonSize]
}

export function getFontSize({ useV2Sizing, buttonSize }: ControlButtonShape): string {
  const v2 = { small: '0.75rem', normal: '0.875rem', large: '1rem', auto: '0.875rem' }
  return useV2Sizing ? v2[buttonSize] : '0.875rem'
}
