import { realpath, rename } from 'node:fs/promises'
import type { ExportOrder, RunningExport } from '../../export/ExportOrder'
import { canvasArguments, containerOf, soundArguments } from '../../export/encoderArguments'
import type { SoundStore } from '../decoding/SoundStore'
import type { StoredSound } from '../decoding/StoredSound'
import { type Ffmpeg, inputFile, outputFile } from '../Ffmpeg'
import { reasonOf } from '../failures'
import { withUnfinishedFile } from '../files/withUnfinishedFile'
import type { NodePluginHost } from '../plugins/NodePluginHost'
import { appendGeneratedMark } from './appendGeneratedMark'
import { EncoderSink } from './EncoderSink'
import { mixForExport } from './mixForExport'
import type { SoundSink } from './SoundSink'
import { WavSink } from './WavSink'

/** Writes one file. It grows under another name and gets its own only when it is whole. */
export class ExportJob implements RunningExport {
  progress = 0
  error = ''
  private readonly order: ExportOrder
  private readonly ffmpeg: Ffmpeg
  private readonly sounds: SoundStore
  private readonly plugins: NodePluginHost
  private readonly canceling = new AbortController()

  constructor(order: ExportOrder, ffmpeg: Ffmpeg, sounds: SoundStore, plugins: NodePluginHost) {
    this.order = order
    this.ffmpeg = ffmpeg
    this.sounds = sounds
    this.plugins = plugins
  }

  /** Resolves when the job is over, however it ended. What stood under the name before stays when it failed. */
  async start(): Promise<void> {
    try {
      await withUnfinishedFile(this.order.file, unfinished => this.run(unfinished))
    } catch (error) {
      // A program that was stopped complains in its own words.
      this.error = reasonOf(this.canceling.signal.aborted ? this.canceling.signal.reason : error)
    }
  }

  cancel(): void {
    this.canceling.abort(new Error('The export was canceled.'))
  }

  private async run(unfinished: string): Promise<void> {
    const { file, plan } = this.order
    await this.refuseToOverwrite()
    const sources = plan.paths.map(path => this.sounds.open(path, plan.sampleRate))
    try {
      await this.write(sources, unfinished)
      await this.addMark(unfinished)
      this.canceling.signal.throwIfAborted()
      await rename(unfinished, file)
      this.progress = 100
    } finally {
      for (const source of sources) this.sounds.close(source)
    }
  }

  private async write(sources: StoredSound[], unfinished: string): Promise<void> {
    const { file, format, canvas } = this.order
    if (format === 'wav') return this.render(sources, await WavSink.create(unfinished, this.order))
    const output = outputFile(unfinished, containerOf[format])
    if (!canvas) return this.render(sources, this.openEncoder(output))
    await withUnfinishedFile(file, async picture => {
      const args = [...canvasArguments(canvas, this.order.bitrate), ...outputFile(picture, 'mp4')]
      await this.ffmpeg.run(args, this.canceling.signal)
      await this.render(sources, this.openEncoder(output, picture))
    })
  }

  /** Ends the sink, too. */
  private async render(sources: StoredSound[], sink: SoundSink): Promise<void> {
    try {
      await this.mix(sources, sink)
      await sink.finish()
    } finally {
      await sink.abandon()
    }
  }

  private async mix(sources: StoredSound[], sink: SoundSink): Promise<void> {
    const { order, canceling } = this
    let done = 0
    for await (const [sound, length] of mixForExport(order, sources, this.plugins, canceling.signal)) {
      await sink.write(sound, length)
      canceling.signal.throwIfAborted()
      done += length
      this.progress = Math.floor((99 * done) / order.count)
    }
  }

  private openEncoder(output: string[], canvasFile?: string): SoundSink {
    const { order, ffmpeg } = this
    const { channels, plan } = order
    const sound = ['-f', 'f32le', '-ar', `${plan.sampleRate}`, '-ac', `${channels}`, '-i', 'pipe:0']
    const picture: string[] = []
    if (canvasFile) {
      picture.push('-stream_loop', '-1', ...inputFile(canvasFile), '-map', '0:a', '-map', '1:v')
      picture.push('-c:v', 'copy', '-t', `${order.count / plan.sampleRate}`)
    }
    const args = [...sound, ...picture, ...soundArguments(order), ...output]
    return new EncoderSink(ffmpeg.start(args, this.canceling.signal))
  }

  private async addMark(unfinished: string): Promise<void> {
    const { format, isGenerated } = this.order
    if (isGenerated && (format === 'm4a' || format === 'mp4')) await appendGeneratedMark(unfinished)
  }

  private async refuseToOverwrite(): Promise<void> {
    const { file, projectFiles } = this.order
    const target = await realpath(file).catch(() => null)
    if (target === null) return
    for (const path of projectFiles) {
      if ((await realpath(path).catch(() => null)) !== target) continue
      throw new Error('The project itself uses this file. Choose another name.')
    }
  }
}
