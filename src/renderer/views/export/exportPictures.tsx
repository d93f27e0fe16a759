/** Lines with round ends, in the colour of the text around them. */
function Lines({ size, path }: { size: number; path: string }) {
  return (
    <svg width={size} height={size} viewBox="0 0 20 20" aria-hidden={true}>
      <path
        d={path}
        fill="none"
        stroke="currentColor"
        strokeWidth={1.6}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </svg>
  )
}

/** An arrow that leaves a tray. */
export function ExportPicture() {
  return <Lines size={18} path="M10 12.5v-10M6.5 6 10 2.5 13.5 6M3 11v4a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2v-4" />
}

/** A sheet with sound on it. */
export function ExportToFilePicture() {
  return (
    <Lines
      size={22}
      path="M11.5 2h-6A1.5 1.5 0 0 0 4 3.5v13A1.5 1.5 0 0 0 5.5 18h9a1.5 1.5 0 0 0 1.5-1.5v-10ZM7.2 11v2M10 9v6M12.8 10.5v3"
    />
  )
}
