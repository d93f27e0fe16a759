// Plug-ins that the setup installs for the tests, on Linux.
import { readdirSync, readFileSync } from 'node:fs'

export const pluginFile = (name: string) => `/usr/lib/vst3/${name}.vst3`

/** Their states hold each parameter as its name and its value in text. */
export function withParameter(state: string, name: string, value: number): string {
  return btoa(atob(state).replace(new RegExp(`\0${name}\0[^\0]*`), `\0${name}\0${value}`))
}

export function readParameter(state: string, name: string): number {
  const texts = atob(state).split('\0')
  return Number(texts[texts.indexOf(name) + 1])
}

/** The processes that `parent` has started, and that have loaded the plug-in. */
export function findPluginProcesses(parent: number, name: string): number[] {
  const read = (id: string, file: string) => {
    try {
      return readFileSync(`/proc/${id}/${file}`, 'utf8')
    } catch {
      return ''
    }
  }
  return readdirSync('/proc')
    .filter(id => /^\d+$/.test(id) && read(id, 'status').includes(`\nPPid:\t${parent}\n`))
    .filter(id => read(id, 'maps').includes(`/${name}.so`))
    .map(Number)
}
