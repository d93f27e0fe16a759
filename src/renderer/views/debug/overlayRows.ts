/*
 * Turns the debug settings, the project and the editor's cursor state into lines of text. Each
 * setting is checked on its own and adds its rows in a fixed order, so the result is empty when
 * none is on. The project is only read, and nothing is kept between calls.
 */
import type { EditTime } from '../../../engine/times'
import type { SettingsValues } from '../../foundation/settings/defaultSettings'
import type { VerboloProject } from '../../model/project/VerboloProject'
import type { UiOptionsState } from '../../stores/useUiOptionsStore'

type Cursor = Pick<UiOptionsState, 'scriptingCursorPosition' | 'scriptingSelection'>

/** The rows that the settings ask for. Only those cost anything. */
export function getOverlayRows(
  settings: SettingsValues,
  project: VerboloProject,
  { scriptingCursorPosition: cursor, scriptingSelection: selection }: Cursor,
  framesPerSecond: number,
): string[] {
  const { audioModel, editRate, metadata } = project
  const { sectionsModel } = project.transcriptModel
  // Edit times count units of `editRate`: at a rate of 48000, the times 96000 and 120000 are
  // listed as `2, 2.5`.
  const listSeconds = (times: EditTime[]) => times.map(time => time / editRate).join(', ')
  // A missing position leaves the values blank. An index of 0 is still printed, which `||` in
  // place of `??` would swallow.
  const describe = (position: typeof cursor | undefined) =>
    `WordIdx: ${position?.wordIndex ?? ''} LetterIdx: ${position?.letterIndex ?? ''}`
  const rows: string[] = []

  // Before the first measurement the rate is not a number, and `toFixed` then gives the text `NaN`
  // instead of throwing.
  if (settings.showFPS) rows.push(`FPS: ${framesPerSecond.toFixed(1)}`)
  if (settings.showCursorPosition) {
    rows.push(`WordIndex: ${cursor?.wordIndex ?? ''}, LetterIndex: ${cursor?.letterIndex ?? ''}`)
  }
  if (settings.showSectionAndParagraphTimes) {
    rows.push(
      `Section Times: ${listSeconds(sectionsModel.getSectionTimes())}`,
      `Paragraph Times: ${listSeconds(sectionsModel.getParagraphTimes())}`,
    )
  }
  if (settings.showTTSData) {
    // One entry for each section, in order; here `NaN` is merely the word for a section without
    // data.
    rows.push(
      `TTS Data: ${sectionsModel.sections.map(({ ttsData }) => (ttsData ? 'Has Data' : 'NaN')).join(', ')}`,
    )
  }
  if (settings.showLanguages) {
    rows.push(
      `Transcription Language: ${settings.transcriptionLanguageCode}`,
      `Project Language: ${metadata.getProjectLanguage()}`,
    )
  }
  if (settings.showSelection) {
    rows.push(
      `SelectionStart: ${describe(selection?.selectionStart)}`,
      `SelectionEnd: ${describe(selection?.selectionEnd)}`,
      `Direction: ${selection?.direction ?? ''}`,
    )
  }
  if (settings.showUndoStack) rows.push(`Undos: ${audioModel.undoCount} Redos: ${audioModel.redoCount}`)
  if (settings.showDebugTranscriptKeyframeData) {
    // The copy is made only while this setting is on. The defaults stand in for undefined fields,
    // so a keyframe with just a start time prints false, false and an empty title. The start time
    // is printed as stored, not divided by `editRate`.
    const keyframes = sectionsModel
      .getSectionKeyframesDeepCopy()
      .map(
        ({ startTime, isTranscribed = false, isAligned = false, sectionTitle = '' }) =>
          `SectionKF(${startTime}, isTranscribed:${isTranscribed}, isAligned:${isAligned}, sectionTitle:${sectionTitle})`,
      )
    rows.push(`TranscriptKeyframeData:${keyframes.join(', ')}`)
  }
  return rows
}
