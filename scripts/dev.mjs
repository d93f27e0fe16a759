// Runs the application while its page is worked on: a saved change is built and shown at once. The page starts over
// then, as after a crash, and the main process keeps the code that it started with. Arguments go to the application.
import { fork } from 'node:child_process'
import { buildApplication, mainProgram } from './bundles.mjs'

// The libraries then tell of mistakes that they otherwise pass over.
process.env.NODE_ENV = 'development'
// Old files stay: the page that runs may still ask for them.
const watcher = await buildApplication({ watch: {}, emptyOutDir: false, minify: false, sourcemap: true })

let application
// A build that fails is printed by the bundler, and leaves the page as it is.
watcher.on('event', ({ code }) => {
  if (code !== 'BUNDLE_END') return
  if (application) return application.send('pageChanged')
  application = fork(mainProgram, process.argv.slice(2))
  application.on('exit', exitCode => process.exit(exitCode ?? 1))
})
// Ctrl+C reaches the application too, which may have something to ask before it ends.
process.on('SIGINT', () => application || process.exit(1))
