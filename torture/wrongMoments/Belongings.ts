import { mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { addScene, spoken } from '../../e2e/editor/saveProject'
import { Ffmpeg } from '../../src/engine/node/Ffmpeg'
import { writeNumberedFilm } from '../../src/engine/testing/numberedFilm'
import { asWav, bytesOfReading, readings } from '../../src/engine/testing/testSpeech'
import {
  open,
  openWorkspace,
  readSound,
  saveAs,
} from '../../src/renderer/model/project/testing/openWorkspace'

const scenes = [
  `${spoken('Good um morning, class.', 0.4)} _ 1.5 ${spoken('Open your your books.', 0.4)}`,
  spoken('Today we uh boil water. Then we add salt.', 0.4),
]

/** The files in a home folder: two projects to begin with, things to import, and what the microphone hears. */
export class Belongings {
  readonly microphone: string
  readonly imports: string[]
  readonly exports: string
  private readonly home: string
  private readonly workspace: ReturnType<typeof openWorkspace>

  static async create(home: string): Promise<Belongings> {
    const belongings = new Belongings(home)
    const [sound, film, text, broken] = belongings.imports
    writeFileSync(belongings.microphone, asWav(bytesOfReading(readings.married)))
    writeFileSync(sound, asWav(bytesOfReading(readings.youngMan), bytesOfReading(readings.amiable)))
    await writeNumberedFilm(new Ffmpeg(), 3, { width: 320, height: 180 }, [film])
    writeFileSync(text, 'Never lose this. It took all day.\n\nAnd this took longer.')
    writeFileSync(broken, 'No sound at all')
    mkdirSync(belongings.exports)
    for (const name of ['Lesson', 'Talk']) {
      const project = await belongings.workspace.createProject()
      for (const scene of scenes) await addScene(project, scene)
      // Long enough for its export, its copy or its measuring to be disturbed.
      if (name === 'Talk') await addScene(project, spoken('And so on.', 60))
      await saveAs(project, join(belongings.projects, name))
      project.dispose()
    }
    return belongings
  }

  private constructor(home: string) {
    this.home = home
    this.workspace = openWorkspace(home)
    this.microphone = join(home, 'microphone.wav')
    this.imports = ['reading.wav', 'film.mp4', 'notes.txt', 'broken.mp3'].map(name => join(home, name))
    this.exports = join(home, 'Exports')
  }

  get projects(): string {
    return this.workspace.projects
  }

  /** For the application, which then uses the same folders. */
  get settings() {
    return { defaultProjectDirectory: this.projects, temporaryRecordingDirectory: this.home }
  }

  listProjects(): string[] {
    return readdirSync(this.projects)
      .flatMap(name => readdirSync(join(this.projects, name)).map(file => join(this.projects, name, file)))
      .filter(file => basename(file) === `${basename(dirname(file))}.verbolo`)
  }

  /** As the window shows them. Fails unless the project opens and all its sound can be played. */
  async readWords(file: string): Promise<string[]> {
    const project = await open(file)
    try {
      if (!project.isEmpty()) await readSound(project)
      return project.transcript.items.map(item => item.toDisplayPresentation(false))
    } finally {
      project.dispose()
    }
  }

  dispose(): void {
    this.workspace.dispose()
  }
}
