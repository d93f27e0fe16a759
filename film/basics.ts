// The film of the first steps: the real window, from a recording to an export. It needs the natural voices and Whisper.
import { writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { Desktop, fakeMicrophone } from '../e2e/application/Desktop'
import { waitForDialog } from '../e2e/application/dialogs'
import { EditorWindow } from '../e2e/editor/EditorWindow'
import { findRecordings } from '../e2e/recording/findRecordings'
import { asWav, bytesOfSilence } from '../src/engine/testing/testSpeech'
import { app_info_default } from '../src/renderer/foundation/appInfo'
import { askToSpeak, decodeSound } from '../src/services/generativeAudio/testing/askToSpeak'
import { findVoiceModel, findWhisper } from '../src/services/models/installedModels'
import { startTestServices } from '../src/services/testing/startTestServices'
import { Camera, screenSize } from './Camera'

const NARRATOR = 'microsoft-kokoro-af_heart'
const SPEAKER = 'microsoft-kokoro-bm_george'
/** The user has a moment before the first word, as after the countdown. */
const SECONDS_BEFORE_SPEECH = 4
const said =
  'Last winter we visited a little shop. It was a Tuesday, I think. The owner um showed us a letter from a sailor.'
const kept = said.replace('It was a Tuesday, I think. ', '').replace('um ', '')
const RATE = 16_000

export async function run(report: (what: string, value: string) => void): Promise<void> {
  const models = { VERBOLO_VOICE_MODEL: findVoiceModel(), VERBOLO_SPEECH_MODEL: findWhisper('en') }
  if (!models.VERBOLO_VOICE_MODEL || !models.VERBOLO_SPEECH_MODEL)
    throw new Error('The film needs the natural voices and Whisper: "npm run models" gets them.')

  await using services = await startTestServices()
  const speak = async (text: string, voiceId: string) => {
    const { bytes } = await askToSpeak(services, { text, voiceId })
    return new Uint8Array(decodeSound(bytes, RATE).buffer)
  }

  const desktop = await Desktop.open(screenSize)
  try {
    const lines = new Map<string, { file: string; seconds: number }>()
    for (const [index, text] of Object.values(narration).entries()) {
      const sound = await speak(text, NARRATOR)
      const file = join(desktop.home, `line-${index}.wav`)
      writeFileSync(file, asWav(sound))
      lines.set(text, { file, seconds: sound.length / 2 / RATE })
    }
    const microphone = join(desktop.home, 'microphone.wav')
    const speech = await speak(said, SPEAKER)
    writeFileSync(microphone, asWav(bytesOfSilence(SECONDS_BEFORE_SPEECH), speech, bytesOfSilence(60)))

    desktop.storeSettings({ lastVersionSeen: app_info_default.version, shouldPromptLanguage: false })
    const application = await desktop.start({ browserFlags: fakeMicrophone(microphone), variables: models })
    const editor = new EditorWindow(application)
    const { page } = editor
    const camera = await Camera.start(desktop, page)
    async function tell(text: string) {
      const { file, seconds } = lines.get(text)!
      camera.hear({ file, at: camera.time })
      camera.caption(text, camera.time, camera.time + seconds)
      await camera.wait(seconds + 0.3)
    }

    await camera.wait(0.5)
    const introduced = tell(narration.record)
    await camera.wait(2)
    await camera.click(page.getByText('Start a recording'))
    await introduced
    const stop = page.getByLabel('Stop recording', { exact: true })
    await stop.waitFor()
    const begin = camera.time
    await page.getByText('sailor').first().waitFor()
    await camera.click(stop)
    const recorded = camera.time - begin
    await editor.waitForDocument()

    const cut = tell(narration.cut)
    await camera.wait(1.5)
    // With its full stop, a word of its own: the sentence before has one already.
    const fullStop = editor.word('think').locator('xpath=following::*[text()="."][1]')
    await camera.drag(editor.word('It'), fullStop)
    await camera.wait(1)
    await camera.press('Delete')
    await cut
    const fillers = tell(narration.fillers)
    await camera.click(page.getByRole('button', { name: 'Edit' }).first())
    await camera.wait(0.5)
    await camera.click(page.getByText('Delete Filler Words'))
    await fillers

    await tell(narration.listen)
    await camera.press('ctrl+Up', 'space')
    const playing = camera.time
    await editor.button('Pause (Space)').waitFor()
    await editor.button('Play (Space)').waitFor()
    const played = camera.time - playing

    const exported = tell(narration.export)
    await camera.click(editor.button('Export'))
    await camera.click(editor.button('Export to File...'))
    await camera.wait(1)
    await camera.press('Return')
    const dialog = await waitForDialog(page, 'Save')
    await dialog.getByRole('textbox').fill('shop')
    await camera.wait(0.5)
    await camera.press('Return')
    await page.getByText('Exported shop as .wav').waitFor()
    await exported
    const ended = tell(narration.end)
    await camera.click(editor.button('Close'))
    await ended

    const [recording] = findRecordings(desktop)
    camera.hear({ file: recording, at: begin, seconds: recorded })
    camera.hear({ file: join(desktop.home, 'Documents/Verbolo/shop.wav'), at: playing, seconds: played })
    camera.caption(said, begin, begin + recorded)
    camera.caption(kept, playing, playing + played)
    const seconds = await camera.finish(resolve('src/services/help/basics.webm'))
    report('a film of', `${seconds.toFixed(0)} s`)
  } catch (error) {
    console.error(await desktop.keepEvidence(resolve('.cache/film')))
    throw error
  } finally {
    await desktop.close()
  }
}

const narration = {
  record: 'Verbolo edits sound as text. Click “Start a recording”, and speak.',
  cut: 'Your words are there. Select what nobody needs to hear, and press Delete. Its sound goes with it.',
  fillers: 'All filler words can go at once.',
  listen: 'Press Space to listen.',
  export: 'Then export it, as sound, video or captions.',
  end: 'Now it’s your turn.',
}
