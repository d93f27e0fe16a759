import { strings } from '../../resources/strings'

const { bitResolution, sampleRate, channels, frameRate, quality } = strings.exportToFile

export const fileExportFormats = ['mp4', 'wav', 'mp3', 'm4a'] as const
export type FileExportFormat = (typeof fileExportFormats)[number]

export interface OptionRow<Value = unknown> {
  label: string
  /** By the ids that presets store. */
  options: Readonly<Record<string, { label: string; value: Value }>>
  suffix?: string
}

const frameRates = [60, 50, 48, 30, 25, 24, 20, 15, 12, 10, 6, 5, 4, 3, 2, 1] as const

/** What can be chosen for each format, in the order of the dialog. A film's size follows from the project. */
export const dropdownOptions = {
  wav: {
    bitResolution: {
      label: bitResolution.label,
      options: {
        bit16: { label: bitResolution.bit16, value: '16' },
        bit24: { label: bitResolution.bit24, value: '24' },
      },
      suffix: bitResolution.suffix,
    },
    sampleRate: {
      label: sampleRate.label,
      options: {
        rate44100: { label: sampleRate.rate44100, value: 44_100 },
        rate48000: { label: sampleRate.rate48000, value: 48_000 },
        rate96000: { label: sampleRate.rate96000, value: 96_000 },
      },
      suffix: sampleRate.suffix,
    },
    channels: {
      label: channels.label,
      options: {
        mono: { label: channels.mono, value: 1 },
        stereo: { label: channels.stereo, value: 2 },
      },
    },
  },
  mp4: {
    frameRate: {
      label: frameRate.label,
      options: Object.fromEntries(
        frameRates.map(rate => [`fps${rate}`, { label: frameRate[`fps${rate}`], value: rate }]),
      ),
      suffix: frameRate.suffix,
    },
    quality: {
      label: quality.label,
      options: {
        low: { label: quality.qualityLow, value: 'low' },
        medium: { label: quality.qualityMedium, value: 'medium' },
        high: { label: quality.qualityHigh, value: 'high' },
      },
    },
  },
  mp3: {},
  m4a: {},
} as const satisfies Record<FileExportFormat, Record<string, OptionRow>>

export const getOptionRows = (format: FileExportFormat): [name: string, row: OptionRow][] =>
  Object.entries(dropdownOptions[format])
