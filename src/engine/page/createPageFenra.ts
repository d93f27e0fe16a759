import { TimelineExporter } from '../export/TimelineExporter'
import type { Fenra } from '../Fenra'
import { createStatsLoader } from '../media/createStatsLoader'
import {
  createEngineProject,
  createEngineProjectFromJson,
  type EngineProject,
} from '../project/EngineProject'
import { FilePreview } from './FilePreview'
import { HostedExport } from './HostedExport'
import type { MediaTransport } from './MediaTransport'
import { OutputDevices } from './OutputDevices'
import { PageMediaLibrary } from './PageMediaLibrary'
import { SoundPlayer } from './SoundPlayer'
import { TimelinePreview } from './TimelinePreview'

const EDIT_RATE = 705_600_000
const SAMPLE_RATE = 48_000

/** The engine in a page: projects live here, files and programs are reached through the transport. */
export function createPageFenra(
  transport: MediaTransport,
  log: (message: string) => void = console.warn,
): Fenra {
  const library = new PageMediaLibrary(transport, log)
  const files = {
    async replaceFile(path: string, text: string) {
      // Hours of speech make a long text: the page gets a turn before it is sent, and bytes are sent sooner.
      await new Promise(resolve => setTimeout(resolve))
      await transport.ask('replaceFile', path, new TextEncoder().encode(text))
    },
  }
  const services = { library, files }
  const devices = new OutputDevices()
  const createPlayer = (sampleRate: number) => new SoundPlayer(library, transport.address, sampleRate, log)
  const createPreview = (project: EngineProject) => new TimelinePreview(project, devices, createPlayer)
  return {
    createProject: (editRate, sampleRate, withPlugins) =>
      createEngineProject(services, editRate, sampleRate, withPlugins),
    createProjectFromJson: (json, baseFolder) => createEngineProjectFromJson(services, json, baseFolder),
    createPreview: project => createPreview(project as EngineProject),
    createAudioFilePreview: path => {
      const project = createEngineProject(services, EDIT_RATE, SAMPLE_RATE, false)
      project.rippleInsert(0, path, true, false)
      return new FilePreview(project, createPreview(project))
    },
    createExporter: (project, file, settings) =>
      new TimelineExporter(
        project as EngineProject,
        file,
        settings,
        order => new HostedExport(order, transport),
      ),
    createStatsLoader: file => createStatsLoader(library, file),
    transcodeToWAV: (source, destination, sampleRate) =>
      transport.ask('transcodeToWAV', source, destination, sampleRate),
    createAligner: notBuilt('Aligners'),
    createRegistry: notBuilt('Project registries'),
  }
}

function notBuilt(what: string): () => never {
  return () => {
    throw new Error(`${what} can't be made here yet.`)
  }
}
