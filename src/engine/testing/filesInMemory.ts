import type { FileAccess } from '../media/FileAccess'

/** Keeps the texts by their paths. */
export function filesInMemory(texts = new Map<string, string>()): FileAccess {
  return {
    replaceFile: async (path, text) => void texts.set(path, text),
    readText: async path => texts.get(path) ?? null,
    readTextNow: path => texts.get(path) ?? null,
    writeTextNow: (path, text) => void texts.set(path, text),
  }
}
