import { maxRecentProjects } from '../../renderer/foundation/constants'
import { Settings } from '../../renderer/foundation/settings/Settings'
import { shell } from '../preamble'

export function addRecentProject(path: string) {
  shell.system.addRecentDocument(path).catch(error => console.warn('Unable to add a recent document', error))
  Settings.recentProjects = putFirst(path, Settings.recentProjects)
}

export function clearRecentProjects() {
  shell.system.clearRecentDocuments().catch(error => console.warn('Unable to clear recent documents', error))
  Settings.recentProjects = []
}

const putFirst = (path: string, projects: readonly string[]) =>
  [path, ...projects.filter(project => project !== path)].slice(0, maxRecentProjects)
