import type { FileFilter } from '../Shell'
import type { SaveRequest, SaveTarget } from './findSaveTarget'
import type { FolderEntry, FolderListing } from './listFolder'

export interface FileDialogFacts {
  kind: 'open' | 'save' | 'folder'
  message: string
  buttonLabel: string
  filters: FileFilter[]
  choosesMany: boolean
  showsHidden: boolean
  separator: string
  places: { name: string; path: string }[]
  folder: string
  fileName: string
}

/** The text of this function runs in the dialog's window: it can use nothing from outside its own body. */
export function runFileDialog(facts: FileDialogFacts) {
  const { kind, separator } = facts
  let listing: FolderListing = { path: facts.folder, parents: [], entries: [] }
  let shown: FolderEntry[] = []
  let selected = new Set<number>()
  let cursor = -1
  let typed = { text: '', time: 0 }
  let listed = Promise.resolve()
  let lastKey = Promise.resolve()

  function make<Tag extends keyof HTMLElementTagNameMap = 'div'>(
    name: string,
    text = '',
    tag = 'div' as Tag,
  ) {
    const element = document.createElement(tag)
    element.className = name
    element.textContent = text
    return element
  }
  const makeButton = (name: string, text: string, click: () => void) =>
    Object.assign(make(name, text, 'button'), { onclick: click })

  const bar = make('bar')
  const places = make('places')
  const list = make('list')
  list.tabIndex = 0
  list.role = 'listbox'
  list.ariaLabel = 'Files'
  list.ariaMultiSelectable = `${facts.choosesMany}`
  const middle = make('middle')
  middle.append(places, list)
  const nameRow = make('name', 'Name', 'label')
  const nameField = Object.assign(make('', '', 'input'), { value: facts.fileName, spellcheck: false })
  nameRow.append(nameField)
  const buttons = make('buttons')
  const filterChoice = make('', '', 'select')
  filterChoice.ariaLabel = 'File type'
  for (const { name, extensions } of facts.filters) {
    const kinds = extensions.map(extension => `*.${extension}`).join(', ')
    filterChoice.append(
      make('', kinds.length > 40 || kinds === '*.*' ? name : `${name} (${kinds})`, 'option'),
    )
  }
  filterChoice.onchange = draw
  const acceptButton = makeButton('default', facts.buttonLabel, accept)
  if (facts.filters.length) buttons.append(filterChoice)
  buttons.append(
    makeButton('', 'Cancel', () => answer([])),
    acceptButton,
  )
  if (facts.message) document.body.append(make('message', facts.message))
  document.body.append(bar, middle, ...(kind === 'save' ? [nameRow] : []), buttons)

  const answer = (paths: string[]) => window.giveAnswer!(JSON.stringify(paths))
  const join = (name: string) => `${listing.path.replace(/[\\/]$/, '')}${separator}${name}`

  function open(path: string): Promise<void> {
    document.querySelector('.question')?.remove()
    listed = load(path)
    return listed
  }

  async function load(path: string) {
    const response = await fetch(`${location.pathname}/folder?path=${encodeURIComponent(path)}`)
    listing = await response.json()
    for (const entry of listing.entries) entry.isFolder &&= !countsAsFile(entry.name)
    draw()
    list.scrollTop = 0
  }

  const countsAsFile = (name: string) =>
    facts.filters.some(
      ({ includesFolders, extensions }) =>
        includesFolders && extensions.some(extension => name.toLowerCase().endsWith(`.${extension}`)),
    )
  const getFilter = () => facts.filters[filterChoice.selectedIndex]?.extensions ?? []
  function fits({ name, isFolder }: FolderEntry) {
    const extensions = getFilter()
    if (isFolder || !extensions.length || extensions.includes('*')) return true
    return extensions.some(extension => name.toLowerCase().endsWith(`.${extension}`))
  }

  function draw() {
    selected = new Set()
    cursor = -1
    shown = listing.entries.filter(entry => (facts.showsHidden || !entry.name.startsWith('.')) && fits(entry))
    bar.replaceChildren(...drawPath(), make('space'))
    if (kind !== 'open') bar.append(makeButton('', 'New Folder', askForFolder))
    places.replaceChildren(
      ...facts.places.map(({ name, path }) =>
        makeButton(path === listing.path ? 'place current' : 'place', name, () => void open(path)),
      ),
    )
    list.replaceChildren(...shown.map(drawRow))
    if (!shown.length) list.append(make('empty dimmed', listing.error ?? 'This folder is empty.'))
    update()
  }

  function drawPath() {
    const steps = listing.parents.slice(-5)
    const parts = steps.flatMap(({ name, path }) => [
      make('between dimmed', '›'),
      makeButton(path === listing.path ? 'step current' : 'step', name, () => void open(path)),
    ])
    return steps.length < listing.parents.length ? [make('between dimmed', '…'), ...parts] : parts.slice(1)
  }

  function drawRow(entry: FolderEntry, index: number) {
    const isUnfit = kind === 'folder' && !entry.isFolder
    const row = make(isUnfit ? 'row unfit' : 'row')
    const size = entry.isFolder ? '' : formatSize(entry.size)
    const modified = new Date(entry.modified).toLocaleString([], { dateStyle: 'medium' })
    const icon = make(entry.isFolder ? 'icon' : 'icon file')
    row.append(icon, make('', entry.name, 'span'), make('fact', size, 'span'), make('fact', modified, 'span'))
    row.title = entry.name
    row.id = `row${index}`
    row.role = 'option'
    row.ariaLabel = entry.isFolder ? `${entry.name}, folder` : entry.name
    row.ariaDescription = `${size} ${modified}`
    row.ariaDisabled = `${isUnfit}`
    row.onclick = event => select(index, event.ctrlKey || event.metaKey, event.shiftKey)
    row.ondblclick = accept
    return row
  }

  function formatSize(size: number) {
    const step = Math.min(Math.floor(Math.log10(Math.max(size, 1)) / 3), 4)
    return `${(size / 1000 ** step).toFixed(step && size / 1000 ** step < 10 ? 1 : 0)} ${['B', 'kB', 'MB', 'GB', 'TB'][step]}`
  }

  function select(index: number, adds = false, extends_ = false) {
    const entry = shown[index]
    if (!entry || (kind === 'folder' && !entry.isFolder)) return
    if (facts.choosesMany && extends_ && cursor >= 0) {
      const [first, last] = [Math.min(cursor, index), Math.max(cursor, index)]
      selected = new Set(Array.from({ length: last - first + 1 }, (_, offset) => first + offset))
    } else if (facts.choosesMany && adds) {
      if (!selected.delete(index)) selected.add(index)
      cursor = index
    } else {
      selected = new Set([index])
      cursor = index
    }
    if (kind === 'save' && !entry.isFolder) nameField.value = entry.name
    list.children[index]?.scrollIntoView({ block: 'nearest' })
    update()
  }

  function update() {
    for (const [index, row] of [...list.children].entries()) {
      row.classList.toggle('selected', selected.has(index))
      row.ariaSelected = `${selected.has(index)}`
    }
    // The focus stays on the list.
    list.setAttribute('aria-activedescendant', cursor < 0 ? '' : `row${cursor}`)
    acceptButton.disabled =
      kind === 'open' ? !selected.size : kind === 'save' && !selected.size && !nameField.value.trim()
  }

  async function accept() {
    const entries = [...selected].map(index => shown[index]!)
    const [first] = entries
    const opensFolder =
      kind !== 'folder' && entries.length === 1 && first!.isFolder && document.activeElement !== nameField
    if (opensFolder) return open(first!.path)
    if (kind === 'save') return acceptName()
    if (kind === 'folder')
      return void answer(entries.length ? entries.map(({ path }) => path) : [listing.path])
    const files = entries.filter(({ isFolder }) => !isFolder)
    if (files.length) void answer(files.map(({ path }) => path))
  }

  async function acceptName() {
    const typed = nameField.value.trim()
    if (!typed) return nameField.focus()
    const extensions = [...getFilter(), ...facts.filters.flatMap(filter => filter.extensions)]
    const body = JSON.stringify({ folder: listing.path, typed, extensions } satisfies SaveRequest)
    const response = await fetch(`${location.pathname}/target`, { method: 'POST', body })
    const { kind, path, name }: SaveTarget = await response.json()
    const save = () => void answer([path])
    if (kind === 'new') save()
    // Enter has led here, and one too many must not cost a file.
    else if (kind === 'existing')
      ask(`“${name}” already exists. Do you want to replace it?`, 'Replace', save).cancelButton.focus()
    else if (kind === 'unreachable') tell(`Nothing can be saved as “${path}”.`)
    else {
      nameField.value = ''
      await open(path)
    }
  }

  function ask(text: string, label: string, agree: () => void, field?: HTMLInputElement) {
    document.querySelector('.question')?.remove()
    const question = make('question')
    question.role = 'alertdialog'
    question.ariaLabel = text
    const close = () => {
      question.remove()
      const next = kind === 'save' ? nameField : list
      next.focus()
    }
    const cancelButton = makeButton('', 'Cancel', close)
    const agreeButton = makeButton(field ? 'default' : '', label, () => {
      close()
      agree()
    })
    question.append(make('', text), ...(field ? [field] : []), cancelButton, agreeButton)
    if (field) field.ariaLabel = text
    question.onkeydown = event => {
      event.stopPropagation()
      if (event.key === 'Escape') close()
      if (event.key === 'Enter' && event.target === field) agreeButton.click()
    }
    buttons.before(question)
    return { cancelButton, agreeButton }
  }

  function tell(text: string) {
    const { cancelButton, agreeButton } = ask(text, 'OK', () => {})
    cancelButton.remove()
    agreeButton.focus()
  }

  function askForFolder() {
    const field = Object.assign(make('', '', 'input'), { value: 'New Folder' })
    ask('Name of the new folder:', 'Create', () => void createFolder(field.value.trim()), field)
    field.focus()
    field.select()
  }

  async function createFolder(name: string) {
    if (!name) return
    const path = join(name)
    const response = await fetch(`${location.pathname}/create?path=${encodeURIComponent(path)}`, {
      method: 'POST',
    })
    if (response.ok) await open(path)
    else tell(await response.text())
  }

  nameField.oninput = () => {
    // It was about another name.
    document.querySelector('.question')?.remove()
    selected = new Set()
    update()
  }
  addEventListener('keydown', event => {
    const { key, shiftKey } = event
    const isInField = document.activeElement === nameField
    // Whoever knows the folder types on before it is listed.
    const act = (action: () => void | Promise<void>) => {
      lastKey = lastKey
        .then(() => listed)
        .then(action)
        .catch(reportError)
    }
    if (key === 'Escape') void answer([])
    else if (key === 'Enter' && !(event.target instanceof HTMLButtonElement)) act(accept)
    else if (isInField || document.activeElement === filterChoice) return
    else if (key === 'ArrowDown') act(() => select(Math.min(cursor + 1, shown.length - 1), false, shiftKey))
    else if (key === 'ArrowUp') act(() => select(Math.max(cursor - 1, 0), false, shiftKey))
    else if (key === 'Backspace') act(() => void open(listing.parents.at(-2)?.path ?? listing.path))
    else if (key.length === 1 && key !== ' ' && !event.ctrlKey) act(() => find(key))
    else return
    event.preventDefault()
  })

  /** Typing goes to the first name that begins so. */
  function find(key: string) {
    const now = Date.now()
    typed = { text: now - typed.time < 800 ? typed.text + key.toLowerCase() : key.toLowerCase(), time: now }
    const index = shown.findIndex(({ name }) => name.toLowerCase().startsWith(typed.text))
    if (index >= 0) select(index)
  }

  void open(facts.folder)
  if (kind === 'save') {
    nameField.focus()
    nameField.setSelectionRange(0, nameField.value.replace(/\.[^.]+$/, '').length)
  } else list.focus()
}
