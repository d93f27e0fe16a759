import type { FileFilter } from '../Shell'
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
  const middle = make('middle')
  middle.append(places, list)
  const nameRow = make('name', 'Name')
  const nameField = Object.assign(make('', '', 'input'), { value: facts.fileName, spellcheck: false })
  nameRow.append(nameField)
  const buttons = make('buttons')
  const filterChoice = make('', '', 'select')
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

  const answer = (paths: string[]) =>
    fetch(`${location.pathname}/answer`, { method: 'POST', body: JSON.stringify(paths) })
  const join = (name: string) => `${listing.path.replace(/[\\/]$/, '')}${separator}${name}`

  function open(path: string): Promise<void> {
    listed = load(path)
    return listed
  }

  async function load(path: string) {
    const response = await fetch(`${location.pathname}/folder?path=${encodeURIComponent(path)}`)
    listing = await response.json()
    draw()
    list.scrollTop = 0
  }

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
    bar.replaceChildren(
      ...listing.parents.slice(-5).map(({ name, path }) => makeButton('step', name, () => void open(path))),
      make('space'),
    )
    if (kind !== 'open') bar.append(makeButton('', 'New Folder', askForFolder))
    places.replaceChildren(
      ...facts.places.map(({ name, path }) => {
        const place = make(path === listing.path ? 'place current' : 'place', name)
        place.onclick = () => void open(path)
        return place
      }),
    )
    list.replaceChildren(...shown.map(drawRow))
    if (!shown.length) list.append(make('empty dimmed', listing.error ?? 'This folder is empty.'))
    update()
  }

  function drawRow(entry: FolderEntry, index: number) {
    const isUnfit = kind === 'folder' && !entry.isFolder
    const row = make(isUnfit ? 'row unfit' : 'row')
    const size = entry.isFolder ? '' : formatSize(entry.size)
    const modified = new Date(entry.modified).toLocaleString([], { dateStyle: 'medium' })
    const icon = make(entry.isFolder ? 'icon' : 'icon file')
    row.append(icon, make('', entry.name, 'span'), make('fact', size, 'span'), make('fact', modified, 'span'))
    row.title = entry.name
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
    for (const [index, row] of [...list.children].entries())
      row.classList.toggle('selected', selected.has(index))
    acceptButton.disabled =
      kind === 'open' ? !selected.size : kind === 'save' && !selected.size && !nameField.value.trim()
  }

  function accept() {
    const entries = [...selected].map(index => shown[index]!)
    const [first] = entries
    const opensFolder =
      kind !== 'folder' && entries.length === 1 && first!.isFolder && document.activeElement !== nameField
    if (opensFolder) return void open(first!.path)
    if (kind === 'save') return void acceptName()
    if (kind === 'folder')
      return void answer(entries.length ? entries.map(({ path }) => path) : [listing.path])
    const files = entries.filter(({ isFolder }) => !isFolder)
    if (files.length) void answer(files.map(({ path }) => path))
  }

  async function acceptName() {
    const [extension] = getFilter()
    const typed = nameField.value.trim()
    const cut = typed.lastIndexOf(separator)
    if (cut >= 0) {
      const folder = typed.slice(0, cut + 1)
      await open(folder.startsWith(separator) || /^[a-z]:/i.test(folder) ? folder : join(folder))
      nameField.value = typed.slice(cut + 1)
    }
    const name = nameField.value
    if (!name || listing.error) return nameField.focus()
    const isComplete = !extension || extension === '*' || /\.[a-z0-9]+$/i.test(name)
    const fullName = isComplete ? name : `${name}.${extension}`
    const existing = listing.entries.find(entry => entry.name === fullName)
    if (existing?.isFolder) return void open(existing.path)
    if (!existing) return void answer([join(fullName)])
    ask(
      `“${fullName}” already exists. Do you want to replace it?`,
      'Replace',
      () => void answer([join(fullName)]),
    )
  }

  function ask(text: string, label: string, agree: () => void, field?: HTMLInputElement) {
    document.querySelector('.question')?.remove()
    const question = make('question')
    const close = () => {
      question.remove()
      list.focus()
    }
    const agreeButton = makeButton('default', label, () => {
      close()
      agree()
    })
    question.append(make('', text), ...(field ? [field] : []), makeButton('', 'Cancel', close), agreeButton)
    question.onkeydown = event => {
      event.stopPropagation()
      if (event.key === 'Escape') close()
      if (event.key === 'Enter' && event.target === field) agreeButton.click()
    }
    buttons.before(question)
    const first = field ?? agreeButton
    first.focus()
  }

  function askForFolder() {
    const field = Object.assign(make('', '', 'input'), { value: 'New Folder' })
    ask('Name of the new folder:', 'Create', () => void createFolder(field.value.trim()), field)
    field.select()
  }

  async function createFolder(name: string) {
    if (!name) return
    const path = join(name)
    const response = await fetch(`${location.pathname}/create?path=${encodeURIComponent(path)}`, {
      method: 'POST',
    })
    if (response.ok) await open(path)
    else ask(await response.text(), 'OK', () => {})
  }

  nameField.oninput = () => {
    selected = new Set()
    update()
  }
  addEventListener('keydown', event => {
    const { key, shiftKey } = event
    const isInField = document.activeElement === nameField
    // Whoever knows the folder types on before it is listed.
    const act = (action: () => void) => {
      lastKey = lastKey.then(() => listed).then(action)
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
