import { LineDrawing } from '../../chrome/pictures/LineDrawing'

/** An arrow that leaves a tray. */
export function ExportPicture() {
  return (
    <LineDrawing
      width={18}
      height={18}
      path="M9 11V2M5.8 5.2 9 2l3.2 3.2M2.5 10v4a2 2 0 0 0 2 2h9a2 2 0 0 0 2-2v-4"
    />
  )
}

/** A sheet with sound on it. */
export function ExportToFilePicture() {
  return (
    <LineDrawing
      width={18}
      height={22}
      path="M11 2H4a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2V7ZM5.8 12v2M9 9.5v7M12.2 11v4"
    />
  )
}
