import { TimelineExporter } from '../export/TimelineExporter'
import type { Fenra } from '../Fenra'
import { createStatsLoader } from '../media/createStatsLoader'
import {
  createEngineProject,
  createEngineProjectFromJson,
  type EngineProject,
} from '../project/EngineProject'
import { ExportJob } from './ExportJob'
import { Ffmpeg } from './Ffmpeg'
import { NodeFileAccess } from './NodeFileAccess'
import { NodeMediaLibrary } from './NodeMediaLibrary'
import { SoundStore } from './SoundStore'
import { transcodeToWav } from './transcodeToWav'

export interface NodeFenraOptions {
  log?: (message: string) => void
  /** ffmpeg itself or its folder; without it the usual places are searched. */
  ffmpegPath?: string
  /** Where decoded sound is kept while the engine lives; the system's temporary folder without it. */
  soundFolder?: string
}

export interface NodeFenra extends Fenra {
  /** Whoever creates the engine disposes it, after its projects. */
  dispose(): void
}

/** The engine in Node: for the command line, for exports, and for tests that need no window. */
export function createNodeFenra({
  log = console.warn,
  ffmpegPath,
  soundFolder,
}: NodeFenraOptions = {}): NodeFenra {
  const ffmpeg = new Ffmpeg(ffmpegPath)
  const sounds = new SoundStore(ffmpeg, log, soundFolder)
  const library = new NodeMediaLibrary(ffmpeg, sounds)
  const services = { library, files: new NodeFileAccess() }
  return {
    createProject: (editRate, sampleRate, withPlugins) =>
      createEngineProject(services, editRate, sampleRate, withPlugins),
    createProjectFromJson: (json, baseFolder) => createEngineProjectFromJson(services, json, baseFolder),
    createStatsLoader: file => createStatsLoader(library, file),
    createPreview: notBuilt('Players'),
    createAudioFilePreview: notBuilt('Players'),
    createExporter: (project, file, settings) =>
      new TimelineExporter(project as EngineProject, file, settings, order => {
        const job = new ExportJob(order, ffmpeg, sounds)
        job.start()
        return job
      }),
    transcodeToWAV: (source, destination, sampleRate) =>
      transcodeToWav(ffmpeg, source, destination, sampleRate),
    createAligner: notBuilt('Aligners'),
    createRegistry: notBuilt('Project registries'),
    dispose: () => sounds.dispose(),
  }
}

function notBuilt(what: string): () => never {
  return () => {
    throw new Error(`${what} can't be made here yet.`)
  }
}
