import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { Preview } from '../../engine/Fenra'
import { addIsAvailableCallback } from '../foundation/commands/commandBus'
import { Settings } from '../foundation/settings/Settings'
import { installNodeTestShim } from '../foundation/testing/nodeTestShim'
import { openSpeechProject } from '../model/project/testing/openSpeechProject'
import type { VerboloProject } from '../model/project/VerboloProject'
import { units } from '../model/transcript/testing/speech'
import { connectProject } from './connectProject'
import { FirstSelectionObservable } from './firstSelection'
import {
  editWordBoundary,
  getShownProgress,
  getUiOptionsState,
  setScriptingCursorPosition,
} from './useUiOptionsStore'

// The bus asks this before it sends anything.
const sent = new Set<string>()
addIsAvailableCallback(command => !!sent.add(command))

beforeEach(() => {
  const shim = installNodeTestShim()
  return () => shim.dispose()
})

const letter = (letterIndex: number) => ({ wordIndex: 0, letterIndex })
const getPage = () => ({
  ui: getUiOptionsState(),
  first: FirstSelectionObservable.value,
  language: Settings.projectLanguage,
})

/** More than an hour long, so that deleting its filler word shows progress. */
const openTalk = () => openSpeechProject('so. 1 um 1 hello 4000').project

async function useEverything(project: VerboloProject): Promise<void> {
  const { selectionManager, audioModel } = project
  project.wordEdits.separateTrailingPunctuation(project.transcript.items[0])
  project.undo()
  project.updateCanvas(640, 480)
  project.metadata.setProjectLanguage('fr')
  project.projectTitleUpdater.updateProjectNameAndTitle()
  await project.suggestedEdits.deleteAllFillerWords('hesitations')
  selectionManager.setSelection(units(1), units(2), true)
  selectionManager.setScriptingSelection(letter(1), letter(2))

  vi.stubGlobal('requestAnimationFrame', () => 1)
  vi.stubGlobal('cancelAnimationFrame', () => {})
  onTestFinished(() => void vi.unstubAllGlobals())
  const preview: Partial<Preview> = { playRange() {}, pause() {}, dispose() {} }
  vi.spyOn(audioModel, 'loadFenraPreview').mockReturnValue(preview as Preview)
  const player = audioModel.createFenraNodePlayer()
  player.playRange(0, 1, false)
  player.dispose()
}

test.each([
  ['was never shown', () => {}],
  ['is shown no longer', (project: VerboloProject) => connectProject(project)()],
])('a project that %s leaves the page and the shown project alone', async (_, prepare) => {
  const [shown, other] = [openTalk(), openTalk()]
  prepare(other)
  connectProject(shown)
  shown.selectionManager.setSelection(0, units(1))
  shown.selectionManager.setScriptingSelection(letter(0), letter(3))
  setScriptingCursorPosition(letter(3))
  editWordBoundary(true)
  const page = getPage()
  sent.clear()

  await useEverything(other)
  expect([...sent]).toEqual([])
  expect(getPage()).toEqual(page)
  expect(shown.selectionManager.currentSelection).toEqual([0, units(1)])
  expect(shown.selectionManager.scriptingSelection?.selectionEnd).toEqual(letter(3))

  connectProject(other)
  expect(getPage()).toMatchObject({
    ui: {
      selection: { currentSelection: [units(1), units(2)] },
      scriptingSelection: { selectionEnd: letter(2) },
    },
    first: { firstSelectedWord: { text: 'hello' } },
  })
})

test('the project that is shown reaches the page', async () => {
  const project = openTalk()
  connectProject(project)
  editWordBoundary(true)
  sent.clear()
  const used = useEverything(project)
  expect(getShownProgress(getUiOptionsState()).isVisible).toBe(true)
  await used
  expect(getShownProgress(getUiOptionsState()).isVisible).toBe(false)
  expect([...sent]).toEqual(
    expect.arrayContaining([
      'selectionRangeChanged',
      'scriptingSelectionChanged',
      'selectionChanged',
      'disableEditWordBoundary',
      'seek',
      'updateCanvas',
      'updateWindowTitle',
      'playbackStarted',
      'playbackStopped',
    ]),
  )
})
