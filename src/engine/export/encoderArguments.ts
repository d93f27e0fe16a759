import { generatedMediaPacket } from './digitalSourceType'
import type { ExportCanvas, ExportOrder } from './ExportOrder'

/** The names of the formats as the encoder knows them; none of our own endings would tell it. */
export const containerOf = { mp3: 'mp3', m4a: 'ipod', mp4: 'mp4', opus: 'ogg' } as const

const SOUND_BITRATE = 192_000

/** How the sound that is piped in gets encoded. */
export function soundArguments({ format, bitrate, isGenerated }: ExportOrder): string[] {
  switch (format) {
    case 'mp3':
      return [
        ...['-c:a', 'libmp3lame', '-b:a', `${SOUND_BITRATE}`],
        ...(isGenerated ? ['-metadata', `id3v2_priv.XMP=${generatedMediaPacket}`] : []),
      ]
    case 'opus':
      return ['-c:a', 'libopus', '-b:a', `${bitrate || 128_000}`]
    default:
      return ['-c:a', 'aac', '-b:a', `${SOUND_BITRATE}`, '-movflags', '+faststart']
  }
}

/** A few seconds of the empty canvas, which the film repeats: encoding hours of one colour would take hours. */
export function canvasArguments(canvas: ExportCanvas, bitrate: number): string[] {
  const { r, g, b } = canvas.color
  const color = [r, g, b].map(part => Math.round(part).toString(16).padStart(2, '0')).join('')
  const size = `${even(canvas.width)}x${even(canvas.height)}`
  return [
    ...['-f', 'lavfi', '-i', `color=c=0x${color}:s=${size}:r=${exactFrameRate(canvas.frameRate)}:d=4`],
    ...['-c:v', 'libx264', '-preset', 'veryfast', '-pix_fmt', 'yuv420p', '-bf', '0'],
    ...(bitrate > 0 ? ['-b:v', `${Math.round(bitrate)}`] : []),
  ]
}

/** The usual colour format stores two lines and two columns together. */
const even = (length: number) => Math.ceil(length / 2) * 2

/** 29.97 stands for 30000/1001: over an hour the difference is a tenth of a second. */
function exactFrameRate(frameRate: number): string {
  const whole = Math.round(frameRate)
  return whole !== frameRate && Math.abs(whole / 1.001 - frameRate) < 0.01
    ? `${whole * 1000}/1001`
    : `${frameRate}`
}
