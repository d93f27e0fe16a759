import { createHash } from 'node:crypto'
import { appendFileSync, readFileSync, rmSync } from 'node:fs'
import { describeDocument } from '../../src/renderer/model/project/testing/openWorkspace'
import type { VerboloProject } from '../../src/renderer/model/project/VerboloProject'

/** What the editing process writes down as it happens, for nobody can ask it afterwards. */
export type Entry =
  | { event: 'changed'; state: number; print: string; time: number }
  | { event: 'saving'; file: string }
  | { event: 'saved'; file: string; state: number }
  /** The interval has passed since this state, and what was being backed up by then is written. */
  | { event: 'due'; state: number }
  | { event: 'removingBackups' }

export function writeEntry(journal: string, entry: Entry): void {
  appendFileSync(journal, `${JSON.stringify(entry)}\n`)
}

export function takeEntries(journal: string): Entry[] {
  const lines = readFileSync(journal, 'utf8').split('\n')
  rmSync(journal)
  // The last line is empty, or was cut off by the kill.
  return lines.slice(0, -1).map(line => JSON.parse(line))
}

/** The same for the same words with the same sound. A missing recording is silent, and gives another. */
export function takePrint(project: VerboloProject): string {
  const sound = project.audioModel.getAudioSamples(0, project.sampleCount)
  return createHash('sha1')
    .update(JSON.stringify(describeDocument(project)))
    .update(new Uint8Array(sound.buffer, sound.byteOffset, sound.byteLength))
    .digest('base64')
}
