// What `npm start` runs: the built application, in the folder that npm was called from, where paths among the
// arguments have their meaning.
import { pathToFileURL } from 'node:url'
import { mainProgram } from './bundles.mjs'
import './chooseEnvironment.mjs'

if (process.env.INIT_CWD) process.chdir(process.env.INIT_CWD)
// The application starts itself again by this name.
process.argv[1] = mainProgram
await import(pathToFileURL(mainProgram).href)
