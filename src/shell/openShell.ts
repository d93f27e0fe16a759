import { join } from 'node:path'
import { Application } from './app/Application'
import { Browser } from './browser/Browser'
import { getBrowserArguments } from './browser/browserArguments'
import { findBrowser } from './browser/findBrowser'
import { MessageHub } from './messages/MessageHub'
import { servePageMessages } from './messages/servePageMessages'
import type { Shell, ShellLog, ShellOptions, WindowOptions } from './Shell'
import { LoopbackServer } from './server/LoopbackServer'
import { secretCookie } from './server/requestGuard'
import { getAppDataFolder } from './system/folders'
import { Stores } from './system/Stores'
import { WindowList } from './windows/WindowList'

/** Makes the shell of this process. Nothing is started before `requestSingleInstanceLock` or `whenReady`. */
export const openShell = (options: ShellOptions): Shell => assembleShell(options).shell

/** The shell, and how to end all that it has started while the process goes on. */
export function assembleShell(options: ShellOptions): { shell: Shell; close(): Promise<void> } {
  const log: ShellLog = options.log ?? console
  const userDataFolder = findUserDataFolder(options)
  const hasDisplay =
    process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY)
  const messages = new MessageHub()
  const stores = new Stores(userDataFolder, log)
  const server = new LoopbackServer(options.id, log)
  let port: Promise<number> | undefined

  const browser = new Browser({
    findProgram: () => options.browser ?? findBrowser(),
    folder: join(userDataFolder, 'Browser'),
    async getArguments() {
      port ??= server.listen()
      return getBrowserArguments(options, server.host, await port)
    },
    hasDisplay,
    log,
    onStart: () => admitPages(browser, server),
    onEnd: () => log.debug('The browser has ended.'),
  })
  const windows = new WindowList(
    {
      browser,
      hub: messages,
      log,
      hasDisplay,
      allowsDevTools: !options.isPackaged,
      onKey() {},
      setProgress() {},
    },
    () => app.handleWindowsClosed(),
  )
  const app = new Application({
    options,
    userDataFolder,
    canShowWindows: hasDisplay,
    start: firstWindow => browser.start(firstWindow),
    closeWindows: () => windows.closeAll(),
    close,
  })
  servePageMessages(server, id => windows.get(id))

  async function close() {
    stores.flush()
    await browser.close()
    server.close()
  }

  const shell = {
    app,
    messages,
    pages: server,
    createWindow: (windowOptions?: WindowOptions) => windows.create(windowOptions),
    getWindows: () => windows.getAll(),
    getFocusedWindow: () => windows.getFocused(),
    openStore: (name: string) => stores.open(name),
  } as unknown as Shell
  return { shell, close }
}

/** The switch serves starts beside the user's own, which must not touch the user's data. */
function findUserDataFolder({ userDataFolder, id }: ShellOptions): string {
  const name = '--user-data-dir'
  const index = process.argv.findIndex(argument => argument === name || argument.startsWith(`${name}=`))
  const given = process.argv[index]?.slice(name.length + 1) || process.argv[index + 1]
  return (index >= 0 && given) || userDataFolder || join(getAppDataFolder(), id)
}

/** Gives the pages what the server asks for. Their scripts never see it. */
async function admitPages(browser: Browser, server: LoopbackServer) {
  const { origin, secret } = server
  await Promise.all([
    browser.send('Storage.setCookies', {
      cookies: [{ name: secretCookie, value: secret, url: `${origin}/`, httpOnly: true, sameSite: 'Strict' }],
    }),
    browser.send('Browser.grantPermissions', {
      origin,
      permissions: [
        'audioCapture',
        'clipboardReadWrite',
        'clipboardSanitizedWrite',
        'localFonts',
        'wakeLockScreen',
      ],
    }),
  ])
}
