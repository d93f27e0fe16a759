import { createStore } from 'zustand'
import type { PronunciationReplacement } from '../../foundation/settings/defaultSettings'
import { Settings } from '../../foundation/settings/Settings'
import { normalizePronunciationSource } from './pronunciationDictionary'
import { exportPronunciationReplacements, importPronunciationReplacements } from './pronunciationFiles'
import {
  markDuplicates,
  mergePronunciationReplacements,
  type Pronunciations,
  saveReplacementsToSettings,
} from './storedPronunciations'

interface EditingState {
  /** As the fields show them: with what is being typed. */
  readonly entries: Pronunciations
  /** Waits for the choice between replacing and merging. */
  readonly pendingImport: Pronunciations | null
}

/**
 * The dictionary while its dialog is open. Every operation but typing writes the setting at once, so that previews
 * hear what is shown; Cancel writes the first list back.
 */
export class DictionaryEditing {
  private readonly openingList: Pronunciations = Settings.ttsPronunciationReplacements
  readonly state = createStore<EditingState>(() => ({ entries: this.openingList, pendingImport: null }))

  private get entries(): Pronunciations {
    return this.state.getState().entries
  }

  private write(list: Pronunciations): void {
    saveReplacementsToSettings(list)
    this.state.setState({ entries: Settings.ttsPronunciationReplacements, pendingImport: null })
  }

  updateEditedValue(index: number, field: keyof PronunciationReplacement, text: string): void {
    this.state.setState({ entries: this.entries.with(index, { ...this.entries[index], [field]: text }) })
  }

  saveReplacement(index: number): void {
    const [saved, entry] = [Settings.ttsPronunciationReplacements, this.entries[index]]
    // A field may lose the focus because its row has just gone.
    if (saved[index] && entry && saved[index] !== entry) saveReplacementsToSettings(saved.with(index, entry))
  }

  persistEdits(): void {
    this.write(this.entries)
  }

  handleAddReplacement(): void {
    this.write([{ source: '', replacement: '' }, ...this.entries])
  }

  removeReplacement(index: number): void {
    this.write(this.entries.toSpliced(index, 1))
  }

  /** Moves it behind the last other entry for its word. */
  makePronunciationPreferred(index: number): void {
    const entry = this.entries[index]
    if (!entry) return
    const others = this.entries.toSpliced(index, 1)
    const key = normalizePronunciationSource(entry.source)
    const active = others.findLastIndex(({ source }) => normalizePronunciationSource(source) === key)
    this.write(others.toSpliced(active + 1, 0, entry))
  }

  handleExport(): Promise<void> {
    this.persistEdits()
    return exportPronunciationReplacements(this.entries)
  }

  async handleImport(): Promise<void> {
    const imported = await importPronunciationReplacements()
    if (!imported) return
    if (this.entries.length === 0) return this.write(imported)
    this.persistEdits()
    this.state.setState({ pendingImport: imported })
  }

  replaceWithImport(): void {
    this.write(this.state.getState().pendingImport ?? this.entries)
  }

  mergeWithImport(): void {
    this.write(mergePronunciationReplacements(this.entries, this.state.getState().pendingImport ?? []))
  }

  cancelImport(): void {
    this.state.setState({ pendingImport: null })
  }

  /** Drops what is unfinished or inactive. Whether the dictionary is now another than at first. */
  confirm(): boolean {
    // An unfinished duplicate goes first, or it would take the word's only pronunciation with it.
    const finished = this.entries.filter(({ source, replacement }) => source.trim() && replacement.trim())
    const isDuplicate = markDuplicates(finished)
    this.write(finished.filter((_, index) => !isDuplicate[index]))
    const describe = (list: Pronunciations) => JSON.stringify(list, ['source', 'replacement'])
    return describe(this.entries) !== describe(this.openingList)
  }

  cancel(): void {
    this.write(this.openingList)
  }
}
