import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { Ffmpeg } from '../../../engine/node/Ffmpeg'
import { writeNumberedFilm } from '../../../engine/testing/numberedFilm'
import { type Script, talks, translates } from '../../../services/languageModel/testing/ScriptedModel'
import { readSound } from '../../model/project/testing/openWorkspace'
import { getUiOptionsState } from '../../stores/useUiOptionsStore'
import { clearAllProviderVoices, getProviderVoice } from '../../voice/lists/providerVoiceCache'
import type { TtsProviderConfig } from '../../voice/strategies/TtsProviderStrategy'
import { openModelEditor } from '../testing/openModelEditor'
import { generateSpeechForTranslation } from './generateSpeechForTranslation'
import { promptTranslateProject } from './promptTranslateProject'

// The progress would stay for a second each time.
vi.mock('../../stores/progressRequests', async original => ({
  ...(await original<object>()),
  hideProgress: async () => {},
}))

const spanish: Record<string, string> = {
  'Good morning .': 'Buenos días.',
  'Sit down .': 'Siéntate.',
  'Thank you': 'Muchas gracias',
  'Goodbye .': 'Adiós.',
  Farewell: 'Despedida',
}
const toSpanish = (sentence: string) => spanish[sentence]
const warning = 'Save a Copy Before Translating'

/** Two paragraphs, an empty scene, and a scene with a title. */
async function open() {
  const page = await openModelEditor('Good morning . Sit down . Thank you', 'Goodbye .')
  const { editor, project, sectionsModel } = page
  project.update(() => {
    sectionsModel.addParagraphAtTime(page.find('Thank').start.editTime)
    sectionsModel.addSectionTitleAtTime(sectionsModel.sections[1].startTime, 'Farewell')
  })
  await editor.scenes.addSceneAtIndex(1)
  project.updateSavedTimeStamp()
  page.model.answer(translates(toSpanish))
  const translate = async (...dialogs: [title: string, id: string][]) => {
    const translating = promptTranslateProject(editor, 'es')
    await page.answer(warning, 'generate-audio')
    let shown: string | undefined
    for (const dialog of dialogs) shown = await page.answer(...dialog)
    await translating
    return shown
  }
  return Object.assign(page, { translate })
}

test('a spoken English project becomes Spanish text, then Spanish speech, each in one undo step', async () => {
  const page = await open()
  const { project, sectionsModel } = page
  // It is lost in the translation, and must not shift the voices.
  project.wordEdits.overwriteSectionText(sectionsModel.sections[1].startTime, 'um')
  const config = { provider: 'elevenlabs' }
  const last = sectionsModel.sections[2].startTime
  project.update(() => sectionsModel.modifySectionData(last, 'ttsData', { config, sentenceHashes: [] }))
  const english = page.describe()

  await page.translate(['Generate Audio', 'generate-audio'])
  expect(page.text).toBe('Buenos días. Siéntate. / Muchas gracias # _ # Adiós.')
  expect(getUiOptionsState().progressState.modal.value).toBe(100)
  expect(sectionsModel.sections.map(scene => scene.sectionTitle)).toEqual([undefined, undefined, 'Despedida'])
  const voices = sectionsModel.sections.map(scene => {
    if (!scene.ttsData) return null
    const { provider, params } = scene.ttsData.config as TtsProviderConfig
    const [{ language }] = getProviderVoice(provider, params.voiceId)._unsafeUnwrap().metadata
      .languageSummaries
    return [provider, params.language, language]
  })
  expect(voices).toEqual([['microsoft', 'es', 'es-ES'], null, ['elevenlabs', 'es', 'es-ES']])
  const sound = await readSound(project)
  expect(sound.filter(sample => Math.abs(sample) > 0.02).length).toBeGreaterThan(sound.length / 5)

  project.undo()
  expect(page.text).toBe('Buenos días . Siéntate . / Muchas gracias # _ # Adiós .')
  expect(sectionsModel.sections.some(scene => scene.ttsData || !sectionsModel.isAllSilence(scene))).toBe(
    false,
  )
  expect(project.metadata.getProjectLanguage()).toBe('es')
  project.undo()
  expect(page.describe()).toEqual(english)
})

test('a file that is imported meanwhile waits for the new speech, and is undone by itself', async () => {
  const page = await open()
  const { editor, project } = page
  const notes = `${page.recordings}.txt`
  writeFileSync(notes, 'Notes')
  const translating = page.translate(['Generate Audio', 'generate-audio'])
  await expect.poll(() => editor.languageWork.isBusy, { interval: 1 }).toBe(true)
  const importing = editor.importing.importFile(notes, null, 'test')
  await translating
  expect([await importing, page.text]).toEqual([true, expect.stringContaining('gracias # _ # Adiós . Notes')])
  project.undo()
  expect(page.text).toBe('Buenos días. Siéntate. / Muchas gracias # _ # Adiós.')
})

test('in continuous editing the words are spread over the sound, which stays', async () => {
  const page = await open()
  const { project, sectionsModel } = page
  vi.spyOn(project.metadata, 'continuousEditing').mockReturnValue(true)
  const measure = async () => [
    sectionsModel.getParagraphTimes(),
    Buffer.from((await readSound(project)).buffer).toString('base64'),
  ]
  const before = await measure()
  await page.translate(['Generate Audio', 'no'])
  expect(page.text).toBe('Buenos días . Siéntate . / Muchas gracias # _ # Adiós .')
  expect(await measure()).toEqual(before)
  expect(project.transcript.items.every(({ text, lang }) => text.startsWith('%') || lang === 'es-ES')).toBe(
    true,
  )
})

test('sound and films without words stay where they are, and are not spoken over', async () => {
  const page = await openModelEditor(
    '_',
    'Good morning .',
    '%NOT_TRANSCRIBED',
    '_',
    'Goodbye . %NOT_TRANSCRIBED',
  )
  const { editor, project, sectionsModel } = page
  page.model.answer(translates(toSpanish))
  project.update(() => sectionsModel.addSectionTitleAtTime(sectionsModel.sections[2].startTime, 'Farewell'))
  const film = join(page.recordings, 'film.mp4')
  await writeNumberedFilm(new Ffmpeg(), 1, { width: 64, height: 64 }, [film])
  const filmStart = project.durationEditTime
  project.audioEdits.rippleInsert(filmStart, film, { insertAction: 'addSectionWithEmptyData' })
  editor.editing.selectRegion('ascending', [filmStart, project.durationEditTime])
  page.send('silenceSelection')
  const before = page.describe()
  const music = await readSound(project)

  const translating = promptTranslateProject(editor, 'es')
  await page.answer(warning, 'generate-audio')
  await page.answer('Generate Audio', 'generate-audio')
  await translating
  expect(page.text).toBe('… # Buenos días. # [...] # … # Adiós. # [...]')
  expect(sectionsModel.sections.map(scene => [scene.sectionTitle, !!scene.ttsData])).toEqual([
    [undefined, false],
    [undefined, true],
    ['Despedida', false],
    [undefined, false],
    [undefined, true],
    [undefined, false],
  ])
  expect(sectionsModel.sectionHasVisual(sectionsModel.sections[5].startTime)).toBe(true)
  const starts = sectionsModel.getSectionTimes()
  expect([starts[1], starts[4] - starts[2]]).toEqual([project.editIndex(0.5), project.editIndex(1)])
  const kept = (await readSound(project)).subarray(0, 0.4 * project.sampleRate)
  expect(kept).toEqual(music.subarray(0, kept.length))
  project.undo()
  project.undo()
  expect(page.describe()).toEqual(before)
})

test('a film under words, even a silent one, is not deleted without a word', async () => {
  const page = await openModelEditor('Thank you')
  const { project, sectionsModel } = page
  const film = join(page.recordings, 'film.mp4')
  await writeNumberedFilm(new Ffmpeg(), 1, { width: 64, height: 64 }, [film])
  project.audioEdits.rippleInsert(project.durationEditTime, film, {})
  page.editor.editing.selectAll()
  page.send('silenceSelection')
  expect(sectionsModel.sections.map(section => sectionsModel.isAllSilence(section))).toEqual([true])
  page.model.answer(translates(toSpanish))
  const translate = async (answer: string) => {
    const translating = promptTranslateProject(page.editor, 'es')
    const text = await page.answer(warning, answer)
    await translating
    return text
  }
  expect(await translate('cancel')).toMatch(/anyway\? The pictures of scenes with words/)
  expect([page.text, project.audioModel.hasVisual]).toEqual(['Thank you [...]', true])

  vi.spyOn(project.metadata, 'continuousEditing').mockReturnValue(true)
  await promptTranslateProject(page.editor, 'es')
  expect(project.audioModel.hasVisual).toBe(true)
})

test('a script without sound is translated without any question', async () => {
  const page = await openModelEditor()
  page.project.wordEdits.overwriteSectionText(0, 'Thank you')
  page.model.answer(translates(toSpanish))
  await promptTranslateProject(page.editor, 'es')
  expect(page.text).toBe('Muchas gracias')
})

test('nothing changes when the model translates nothing or a part, talks, hangs or is cancelled', async () => {
  const page = await open()
  const before = page.describe()
  const timeouts: AbortController[] = []
  vi.spyOn(AbortSignal, 'timeout').mockImplementation(time => {
    const timeout = new AbortController()
    if (time === 30_000) timeouts.push(timeout)
    return timeout.signal
  })
  const hangsUntil = (end: () => unknown) => () => {
    end()
    return 'hang' as const
  }
  const failures: Script[] = [
    translates(toSpanish, () => []),
    // Only the title, which is asked for last.
    translates(sentence => (sentence === 'Farewell' ? '' : toSpanish(sentence))),
    talks,
    hangsUntil(() => timeouts.map(timeout => timeout.abort())),
  ]
  for (const failure of failures) {
    page.model.answer(failure)
    await page.translate(['Translation Failed', 'ok'])
    // Until the services know that the page has left, its next request joins the last one, which hangs.
    await expect.poll(() => page.model.openCount).toBe(0)
  }
  page.model.answer(hangsUntil(() => page.send('cancel')))
  await page.translate()
  await expect.poll(() => page.model.openCount).toBe(0)

  vi.stubEnv('VERBOLO_LANGUAGE_MODEL_URL', undefined)
  expect(await page.translate(['Translation Failed', 'ok'])).toMatch(/minutes\. To get a language model/)
  expect([page.describe(), page.project.isDirty()]).toEqual([before, false])
})

test('an edit that comes in between is not written over', async () => {
  const page = await open()
  page.model.answer(request => {
    page.select('Sit').send('deleteSelection')
    return translates(toSpanish)(request)
  }, translates(toSpanish))
  await page.translate(['Translation Failed', 'ok'])
  expect(page.text).toBe('Good morning . down . / Thank you # _ # Goodbye .')
})

test('a mark that is set on a scene meanwhile costs neither the translation nor itself', async () => {
  const page = await open()
  const avatarData = { selectedAvatar: { id: 'a', name: 'A' }, shouldRegenerate: true }
  page.model.answer(request => {
    page.project.update(() => page.sectionsModel.modifySectionData(0, 'avatarData', avatarData))
    return translates(toSpanish)(request)
  }, translates(toSpanish))
  await page.translate(['Generate Audio', 'no'])
  expect(page.text).toContain('Buenos días')
  expect(page.sectionsModel.sections[0].avatarData).toEqual(avatarData)
})

test('a voice of an unknown provider is told of, and the undo step is closed', async () => {
  const page = await open()
  page.dialogs.answerNext('OK')
  await generateSpeechForTranslation(page.editor, 'es', [{ provider: 'other' as never }])
  expect([page.dialogs.shown.length, page.project.audioModel.batchUpdateInProgress]).toEqual([1, false])
})

test('voices that can’t be listed are told of', async () => {
  const page = await open()
  clearAllProviderVoices()
  page.services.answerWith(call => call.body(null, 500))
  page.dialogs.answerNext('OK')
  await page.translate(['Generate Audio', 'generate-audio'])
  expect(page.dialogs.shown.length).toBe(1)
})
