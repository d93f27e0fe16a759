import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { hasTestSpeech, readings } from '../../src/engine/testing/testSpeech'
import type { ArgumentsOf } from '../../src/renderer/foundation/commands/commandArguments'
import {
  type CommandName,
  debugCommands,
  mainCommands,
} from '../../src/renderer/foundation/commands/commandTable'
import { classNames } from '../../src/renderer/foundation/screen/interfaceConstants'
import type { PageShim } from '../../src/renderer/foundation/system/nodeShim'
import { strings } from '../../src/renderer/resources/strings'
import { catchOpenings } from '../application/catchOpenings'
import { fakeMicrophone } from '../application/Desktop'
import { DialogWindow } from '../application/DialogWindow'
import { findUnhandledError } from '../application/findUnhandledError'
import { openDesktop } from '../application/startApplication'
import { EditorWindow } from '../editor/EditorWindow'
import { EffectsPanel } from '../editor/EffectsPanel'
import { film } from '../editor/film'
import { saveProject, spoken } from '../editor/saveProject'

type Message = [command: CommandName, ...args: unknown[]]

const commands = Object.keys({ ...mainCommands, ...debugCommands }) as CommandName[]

/** These have to have a handler, but aren't sent. */
const notSent: CommandName[] = [
  ...commands.filter(name => name.startsWith('debugSimulate')),
  // They end the application.
  ...(['quit', 'exit', 'quitAndUpdate', 'tryQuitAndUpdate'] as const),
  ...(['beginClosingMainWindow', 'finishClosingMainWindow'] as const),
  // They carry objects that only the page has; clicks and selections send them.
  ...(['selectionRangeChanged', 'scriptingSelectionChanged', 'clickOutside', 'generateSpeech'] as const),
  // They need the video editor, whose tests send them.
  ...(['exportToKelvista', 'importFromKelvista', 'terminateKelvistaSyncSession'] as const),
]

/** Nothing listens to these when the handlers are counted. */
const unheard: CommandName[] = [
  // They only hold the label or the state of menu items that write a setting.
  'autoNormalizeOnImport',
  'setInputDevice',
  // They are heard only by whoever waits for them.
  'undeletePointSelected',
  'onSigninCallback',
  'finishInstallingAligner',
  'failedInstallingAligner',
]

/** They leave nothing to work on, or another window in front. */
const last: CommandName[] = ['newProject', 'toggleDevTools', 'toggleFullScreen', 'minimize']
/** The dialog that follows them stays. */
const signingOut: CommandName[] = [
  'debugClearAccessToken',
  'debugClearRefreshToken',
  'debugRefreshAccessToken',
]

/** What commands are sent with, and what enables those that a selected word doesn't. */
function describeCommands(file: string) {
  const second: number = JSON.parse(readFileSync(file, 'utf8')).editRate
  const args: { [Name in CommandName]?: ArgumentsOf<Name> } = {
    addRecentProject: [file],
    addSceneAfterIndex: [0],
    addSceneAtIndex: [1],
    addSceneBeforeIndex: [0],
    addVolumeKeyframeConfirmed: [second],
    debugSetSetting: ['recordingTimeLimitInSeconds', 'number'],
    debugShowDownloadProgress: [false],
    deleteScene: [0, 5 * second],
    editWordBoundary: [false],
    exportAudio: [
      'all',
      { format: 'wav', options: { bitResolution: '16', sampleRate: 48_000, channels: 2 } },
    ],
    exportCaptions: [[]],
    exportScene: [0],
    failProgress: ['kelvistaSync'],
    importFileForScene: [0],
    installAligner: ['en-US'],
    loadVstFromFileAtIndex: [0],
    modifyVolumeKeyframeConfirmed: [second, 'delete'],
    navigate: ['generateScript'],
    openExternal: ['https://example.org/'],
    openFile: [file],
    preventBackgroundThrottling: [false],
    preventSleep: [false],
    promptExportAudioSection: [0],
    removeRecentCustomEffect: ['none'],
    replaceSelection: ['evening'],
    resetProgress: ['modal'],
    scrollSectionToTop: [1],
    scrollWordToTop: [second],
    seek: [second],
    selectWord: [second],
    sendCommandLineArguments: [[file]],
    setBlockingModal: [false],
    setOutputDevice: [null],
    setProgressBar: [-1],
    shortenPauses: [0.2, 0.1],
    showAppOfflineBar: [false],
    showContextMenu: [300, 300, second, 'document'],
    showContextMenuMainThread: [300, 300, 1, 'Good', false, true, true, false, 'document', false],
    showCustomEffectContextMenu: [300, 300, 'none'],
    showExportCompleteModal: [file],
    showFileExportModal: ['all'],
    showItemInFolder: [file],
    showSceneBarContextMenu: [300, 300, 0, 0, 5 * second],
    showUndeleteMenu: [300, 300, second, 'document'],
    showUpdateWidget: ['appUpdate'],
    showVolumeKeyframeMenu: [300, 300, second, 'add'],
    splitScene: [second],
    transcribeNonTranscribedSection: [0],
    undeletePointConfirmed: [second],
    updateCanvas: [640, 360],
    updateCreateFlyoutPanelActiveTabId: ['generate-script'],
    updateMessagingBanner: [{ isVisible: false }],
    updatePreviewPlayingId: [null],
    updateProgress: [{ isVisible: false }],
    updateRepeatWordsFilter: [['very']],
    updateWindowTitle: [file, 'Talk', false],
  }
  const deletion: Message[] = [['deleteSelection']]
  const repeat: Message[] = [['findRepeatedWords'], ['selectWord', 3.2 * second]]
  const before: { [Name in CommandName]?: Message[] } = {
    alwaysIgnoreFillerWord: repeat,
    ignoreFillerWord: repeat,
    jumpToNextEdit: deletion,
    jumpToPreviousEdit: deletion,
    paste: [['copy']],
    pause: [['play']],
    redo: [...deletion, ['undo']],
    setBlockingModal: [['setBlockingModal', true]],
    undeletePointConfirmed: deletion,
    undo: deletion,
    unsilenceSelection: [['silenceSelection']],
  }
  const selection: Message[] = [
    ['selectWord', 1.2 * second],
    ['seek', 1.2 * second, false],
  ]
  return { args, before, selection }
}

type PageWithShim = { verboloNodeShim: PageShim }

/** One after another. Whether the last one was enabled. */
const send = (page: Page, ...messages: Message[]): Promise<boolean> =>
  page.evaluate(async messages => {
    const { messenger } = (globalThis as unknown as PageWithShim).verboloNodeShim
    let isSent = false
    for (const message of messages) isSent = await messenger.invoke('tap:send', ...message)
    return isSent
  }, messages)

/** The channels that either process listens to now. */
const listHeard = (page: Page): Promise<string[]> =>
  page.evaluate(async () => {
    const { messenger } = (globalThis as unknown as PageWithShim).verboloNodeShim
    const listeners: Map<string, unknown[]> = Reflect.get(messenger, 'listeners')
    const ofPage = [...listeners].flatMap(([name, all]) => (all.length ? [name] : []))
    return [...ofPage, ...(await messenger.invoke('tap:heard'))]
  })

test.runIf(hasTestSpeech)(
  'every command has a handler, and an open project takes each without an unhandled error',
  { timeout: 600_000 },
  async () => {
    const desktop = await openDesktop()
    // Its pause is as loud as its words: a longer one would pass for music, which no command takes away.
    const scene = `Good 0.5 um 0.5 morning, 1.7 _ 0.3 ${spoken('very very dear class.', 0.5)}`
    const file = await saveProject(desktop.home, scene, film('Open 2 your 2 old 2 books. 2'))
    desktop.storeSettings({ fillerWordsMode: 'hesitations-repeats' })
    const application = await desktop.start({
      program: resolve('e2e/commands/tappedMain.mjs'),
      args: [file],
      variables: { ...catchOpenings(desktop).variables, 'verbolo-production-enableDebugMode': 'true' },
      browserFlags: fakeMicrophone(readings.married.path),
    })
    const { page } = application
    await new EditorWindow(application).waitForDocument()
    const { args, before, selection } = describeCommands(file)

    // The library and a progress have handlers of their own.
    const effects = new EffectsPanel(page)
    await effects.toggle()
    await effects.button('Add effect').click()
    await expect
      .poll(async () => {
        await send(page, ['debugProgressDeterminate'])
        const heard = await listHeard(page)
        return commands.filter(name => !heard.includes(name)).sort()
      })
      .toEqual(unheard.toSorted())
    await send(page, ['cancel'], ['togglePropertiesPanel'])

    /** Cancels what the last command has begun, and takes back what it has done. False while something is left. */
    async function comeToRest(): Promise<boolean> {
      const dialog = await DialogWindow.find(page)
      await dialog?.press(dialog.buttons.includes('Cancel') ? 'Cancel' : dialog.buttons[0])
      await page.keyboard.press('Escape')
      // There each reset finishes a word anew, and there would always be something to take back.
      const isScripting = await page.getByRole('button', { name: 'Done Scripting' }).isVisible()
      if (isScripting) await send(page, ['toggleScriptingMode'])
      else while (await send(page, ['cancel'], ['stopRecording'], ['pause'], ['resetUi'], ['undo']));
      return !dialog && !isScripting && (await page.locator(`.${classNames.basicModal}`).count()) === 0
    }

    // Only a recording that has begun can be stopped, and that takes an answer and a countdown.
    await expect.poll(async () => (await comeToRest()) && send(page, ['record', 0])).toBe(true)
    await page.getByRole('button', { name: 'Continue', exact: true }).click()
    await expect.poll(() => send(page, ['stopRecording'])).toBe(true)

    const skipped: CommandName[] = [...notSent, ...unheard, ...last, ...signingOut, 'record', 'stopRecording']
    for (const command of [...commands.filter(name => !skipped.includes(name)), ...last]) {
      const messages: Message[] = [
        ...selection,
        ...(before[command] ?? []),
        [command, ...(args[command] ?? [])],
      ]
      const isSent = async () => {
        if (findUnhandledError(application)) return 'failed'
        return (await comeToRest()) && send(page, ...messages)
      }
      await expect.poll(isSent, { message: `${command} is never enabled`, interval: 20 }).toBeTruthy()
      expect(findUnhandledError(application), `around ${command}`).toBeUndefined()
    }
    for (const command of signingOut) await send(page, [command])
    await page.getByText(strings.youMustSignIn).first().waitFor({ state: 'attached' })
    expect(findUnhandledError(application)).toBeUndefined()
  },
)
