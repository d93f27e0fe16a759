import { execFileSync } from 'node:child_process'
import { Desktop } from '../e2e/application/Desktop'
import { openTerminal } from '../e2e/commandLine/openTerminal'
import { EditorWindow } from '../e2e/editor/EditorWindow'
import { saveProject, spoken } from '../e2e/editor/saveProject'
import { median, type Report, timeOf, timeUntilDone } from './measuring'

const ROUNDS = 15

export async function run(report: Report): Promise<void> {
  execFileSync(process.execPath, ['scripts/build.mjs', '--if-changed'])
  const desktop = await Desktop.open()
  try {
    const { verbolo } = openTerminal(desktop, { hasDisplay: true })
    const timeOfLine = (line: string) =>
      timeUntilDone(async () => {
        const { code, stderr } = await verbolo(line)
        if (code !== 0) throw new Error(stderr)
      })
    const times = { bare: [] as number[], help: [] as number[], search: [] as number[] }

    for (let round = 0; round < ROUNDS; round++) {
      times.bare.push(timeOf(() => execFileSync(process.execPath, ['--eval', ''])))
      times.help.push(await timeOfLine('--help'))
    }
    const bare = median(times.bare)
    report('verbolo --help', `${median(times.help).toFixed(0)} ms`, `${(1.5 * bare + 50).toFixed(0)} ms`)
    report('a bare Node process', `${bare.toFixed(0)} ms`)

    const words = Array.from({ length: 2400 }, (_, index) => `word${index % 300}`).join(' ')
    const file = await saveProject(desktop.home, spoken(words))
    await new EditorWindow(await desktop.start({ args: [file] })).waitForDocument()
    for (let round = 0; round < ROUNDS; round++) {
      times.search.push(await timeOfLine('--search-transcript --text word12 --file-path found.json'))
    }
    report('a search in ten minutes of a running instance', `${median(times.search).toFixed(0)} ms`, '500 ms')
  } finally {
    await desktop.close()
  }
}
