// The tab that says "Done Scripting", in pixels.
export const tabContainerWidth = 216
export const scriptingDoneOverlayHeight = 38
export const smallCornerRounding = 6
export const tabWidth = tabContainerWidth - 2 * smallCornerRounding

const topRounding = 20
const footTop = scriptingDoneOverlayHeight - smallCornerRounding

/** The outline of a tab that rises from a base line, as an SVG path. The overhang goes on below that line. */
export function buildTabPath(
  pathStart: number,
  pathEnd: number,
  tabStart: number,
  tabEnd: number,
  height: number,
  overhang: number,
): string {
  const leftFoot = tabStart - smallCornerRounding
  const bottom = height + overhang
  const hasBaseLine = leftFoot > pathStart
  const concave = `A${smallCornerRounding} ${smallCornerRounding} 0 0 0`
  const convex = `A${topRounding} ${topRounding} 0 0 1`
  return [
    hasBaseLine ? `M${pathStart} ${bottom}L${leftFoot} ${bottom}` : `M${leftFoot} ${bottom}`,
    `L${leftFoot} ${height}${concave} ${tabStart} ${footTop}`,
    `L${tabStart} ${topRounding}${convex} ${tabStart + topRounding} 0`,
    `L${tabEnd - topRounding} 0${convex} ${tabEnd} ${topRounding}`,
    `L${tabEnd} ${footTop}${concave} ${tabEnd + smallCornerRounding} ${height}`,
    hasBaseLine ? `L${pathEnd} ${height}` : '',
    `L${pathEnd} ${bottom}`,
  ].join('')
}
