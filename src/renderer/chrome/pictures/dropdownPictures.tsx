/*
 * Small arrows and marks drawn by LineDrawing. It takes the viewBox from width and height, so the
 * path coordinates are in those same units.
 */
import { LineDrawing } from './LineDrawing'

export function CheckMark() {
  return <LineDrawing width={12} height={10} strokeWidth={1.8} path="M1.2 5.2 4.4 8.4 10.8 1.6" />
}

export function FlyoutArrow() {
  return <LineDrawing width={6} height={10} strokeWidth={1.6} path="m1 1 4 4-4 4" />
}

export function UpAndDownCaret() {
  return <LineDrawing width={8} height={14} strokeWidth={1.5} path="m1 5 3-3.5L7 5M1 9l3 3.5L7 9" />
}
