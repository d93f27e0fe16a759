import { runProgram } from './runProgram'

const label = 'Description: '

/** By the name that the browser lists, too. Where there is no such sound server, it fails. */
export async function getDefaultMicrophone(): Promise<string | undefined> {
  const id = (await runProgram('pactl', ['get-default-source'])).trim()
  const list = await runProgram('pactl', ['list', 'sources'], { LC_ALL: 'C' })
  const lines = list.split('\n').map(line => line.trim())
  const line = lines.slice(lines.indexOf(`Name: ${id}`)).find(line => line.startsWith(label))
  return line?.slice(label.length)
}
