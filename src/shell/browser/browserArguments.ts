import type { ShellOptions } from '../Shell'

/** Turns the browser into a quiet frame for our pages: it asks, offers, syncs and downloads nothing by itself. */
export function getBrowserArguments(options: ShellOptions, host: string, port: number): string[] {
  const { id, browserFlags = [], scriptEngineFlags = [], debuggingPort } = options
  // One stable address for the pages, whatever port was free.
  const pagesRule = `--host-resolver-rules=MAP ${host} 127.0.0.1:${port}`
  return [
    // No flag stops it from asking its maker's servers for updates and the time. A proxy would look names up for it.
    ...(options.staysOnThisComputer?.()
      ? [`${pagesRule}, MAP * ~NOTFOUND, EXCLUDE 127.0.0.1`, '--no-proxy-server']
      : [pagesRule]),
    `--class=${id}`,
    // Under Wayland no program may place its windows or bring back a minimised one, and ours start that way.
    ...(process.env.DISPLAY ? ['--ozone-platform=x11'] : []),
    // Whoever knows a dialog answers it before it is drawn: those keys would be lost.
    '--allow-pre-commit-input',
    '--autoplay-policy=no-user-gesture-required',
    '--disable-background-networking',
    '--disable-breakpad',
    '--disable-client-side-phishing-detection',
    '--disable-component-update',
    '--disable-default-apps',
    // The first of them would have each start compile the pages' modules again, whatever the browser has kept of them.
    '--disable-features=BackgroundResourceFetch,DialMediaRouteProvider,MediaRouter,OptimizationHints,Translate',
    '--disable-pinch',
    '--disable-search-engine-choice-screen',
    '--disable-sync',
    // In a process of its own, the network service could be ended alone. The next one would know nothing of the cookie
    // that admits our pages: they would never reach us again, and a recording would be lost at its stop.
    '--enable-features=NetworkServiceInProcess2',
    '--force-dark-mode',
    '--hide-crash-restore-bubble',
    // Between two windows the browser would end, and the next one take its whole start. It still ends with our pipe.
    '--keep-alive-for-test',
    '--no-default-browser-check',
    '--no-first-run',
    '--no-pings',
    // It would complain at each start about a profile that a newer browser has written.
    '--noerrdialogs',
    // The profile holds no passwords, so it needs no key from the system, which would ask the user for it.
    '--password-store=basic',
    '--use-mock-keychain',
    // Because we debug the pages, the script engine would read each script twice, to know where its functions stand.
    `--js-flags=${['--no-enable-lazy-source-positions', ...scriptEngineFlags].join(' ')}`,
    ...(debuggingPort === undefined ? [] : [`--remote-debugging-port=${debuggingPort}`]),
    ...browserFlags,
  ]
}
