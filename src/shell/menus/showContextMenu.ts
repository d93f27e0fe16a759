import type { ShellAppearance } from '../Shell'

export interface DrawnMenuItem {
  label: string
  accelerator: string
  isSeparator: boolean
  isChecked: boolean
  isEnabled: boolean
  isVisible: boolean
  submenu?: DrawnMenuItem[]
}

/**
 * Draws a menu over the page and completes with the chosen item's way through the menus, or with nothing. The text of
 * this function runs in the page: it can use nothing from outside its own body. Like a menu of the system it hides
 * the user's hands from the page while it is open.
 */
export function showContextMenu(
  items: DrawnMenuItem[],
  position: { x: number; y: number },
  look: ShellAppearance,
) {
  const pageHost = window.shellPageHost
  pageHost?.menu?.close()

  const host = document.createElement('div')
  host.style.cssText = 'all: initial; position: fixed; inset: 0; z-index: 2147483647'
  const root = host.attachShadow({ mode: 'open' })
  const sheet = new CSSStyleSheet()
  sheet.replaceSync(`
    .menu {
      position: fixed; box-sizing: border-box; min-width: 180px; max-width: 420px; padding: 5px;
      max-height: calc(100vh - 8px); overflow: auto; background: ${look.background}; color: ${look.text};
      border: 1px solid rgb(255 255 255 / 0.2); border-radius: 8px; box-shadow: 0 8px 28px rgb(0 0 0 / 0.5);
      font: 13px/1 ${look.font}; cursor: default; user-select: none;
    }
    .item { display: flex; align-items: center; height: 28px; padding: 0 10px 0 26px; border-radius: 5px; white-space: nowrap; position: relative }
    .item.active { background: ${look.accent}; color: ${look.accentText} }
    .item.disabled { color: ${look.dimmed} }
    .item.checked::before { content: '✓'; position: absolute; left: 9px }
    .label { flex: 1; overflow: hidden; text-overflow: ellipsis; line-height: 28px }
    .side { padding-left: 28px }
    .item:not(.active) .side { color: ${look.dimmed} }
    .separator { height: 1px; margin: 5px 8px; background: rgb(255 255 255 / 0.12) }
    .spoken { position: absolute; clip-path: inset(50%) }
  `)
  root.adoptedStyleSheets = [sheet]

  interface OpenMenu {
    element: HTMLElement
    rows: { element: HTMLElement; item: DrawnMenuItem; index: number }[]
    active: number
    path: number[]
  }
  const menus: OpenMenu[] = []
  // The focus stays in the page, so a screen reader hears of the active item from here.
  const spoken = make('spoken')
  spoken.role = 'status'
  root.append(spoken)

  function open(menuItems: DrawnMenuItem[], path: number[], x: number, y: number, left = x) {
    const element = document.createElement('div')
    element.className = 'menu'
    const menu: OpenMenu = { element, rows: [], active: -1, path }
    let needsSeparator = false
    for (const [index, item] of menuItems.entries()) {
      if (!item.isVisible) continue
      if (item.isSeparator) {
        needsSeparator = menu.rows.length > 0
        continue
      }
      if (needsSeparator) element.append(make('separator'))
      needsSeparator = false
      const row = make(`item${item.isEnabled ? '' : ' disabled'}${item.isChecked ? ' checked' : ''}`)
      row.append(make('label', item.label), make('side', item.submenu ? '›' : item.accelerator))
      element.append(row)
      menu.rows.push({ element: row, item, index })
    }
    menus.push(menu)
    root.append(element)
    const { width, height } = element.getBoundingClientRect()
    const fits = x + width <= innerWidth - 4
    element.style.left = `${Math.max(4, fits ? x : left - width)}px`
    element.style.top = `${Math.max(4, Math.min(y, innerHeight - height - 4))}px`
  }

  function make(name: string, text = '') {
    const element = document.createElement('div')
    element.className = name
    element.textContent = text
    return element
  }

  function activate(menu: OpenMenu, index: number) {
    if (menu.active === index) return
    menu.rows[menu.active]?.element.classList.remove('active')
    menu.active = index
    for (const deeper of menus.splice(menus.indexOf(menu) + 1)) deeper.element.remove()
    const row = menu.rows[index]
    if (!row?.item.isEnabled) return
    row.element.classList.add('active')
    spoken.textContent = `${row.item.label} ${row.item.accelerator}`
  }

  function openSubmenu(menu: OpenMenu) {
    const row = menu.rows[menu.active]
    if (!row?.item.submenu || !row.item.isEnabled || menus.at(-1) !== menu) return
    const { left, right, top } = row.element.getBoundingClientRect()
    open(row.item.submenu, [...menu.path, row.index], right, top - 6, left)
  }

  return new Promise<number[] | undefined>(resolve => {
    const listening = new AbortController()
    const { signal } = listening
    function close(chosen?: number[]) {
      listening.abort()
      host.remove()
      if (pageHost) pageHost.menu = undefined
      resolve(chosen)
    }
    const closeEmpty = () => close()
    const keepFromPage = (event: Event) => event.stopImmediatePropagation()

    function choose(menu: OpenMenu) {
      const row = menu.rows[menu.active]
      if (row?.item.submenu) openSubmenu(menu)
      else if (row?.item.isEnabled) close([...menu.path, row.index])
    }

    function findRow(event: MouseEvent) {
      const target = root.elementFromPoint(event.clientX, event.clientY)
      const menu = menus.findLast(({ element }) => element.contains(target))
      return { menu, index: menu?.rows.findIndex(({ element }) => element.contains(target)) ?? -1 }
    }

    function take(event: Event) {
      keepFromPage(event)
      event.preventDefault()
      if (event instanceof KeyboardEvent) {
        if (event.type === 'keydown') pressKey(event.key)
        return
      }
      const { menu, index } = findRow(event as MouseEvent)
      if (event.type === 'pointerdown' && !menu) close()
      if (event.type === 'pointermove' && menu && index >= 0) {
        activate(menu, index)
        openSubmenu(menu)
      }
      if (event.type === 'click' && menu && index >= 0) {
        activate(menu, index)
        choose(menu)
      }
    }

    function pressKey(key: string) {
      const menu = menus.at(-1)!
      const { length } = menu.rows
      if (key === 'Escape') close()
      else if (key === 'ArrowDown') activate(menu, (menu.active + 1) % length)
      else if (key === 'ArrowUp') activate(menu, (Math.max(menu.active, 0) - 1 + length) % length)
      else if (key === 'ArrowRight') openSubmenu(menu)
      else if (key === 'ArrowLeft' && menus.length > 1) menus.pop()!.element.remove()
      else if (key === 'Enter' || key === ' ') choose(menu)
    }

    // The page's own listeners stand before any that is added now, so the first script of the page lends its place.
    if (pageHost) pageHost.menu = { take, close: closeEmpty }
    else {
      // A dialog has no such script, and listens only later in an event's way.
      for (const type of ['pointerdown', 'pointermove', 'mousedown', 'click', 'contextmenu', 'keydown'])
        addEventListener(type, take, { capture: true, signal })
    }
    // Not prevented, so that a long menu scrolls.
    addEventListener('wheel', keepFromPage, { capture: true, passive: true, signal })
    addEventListener('blur', closeEmpty, { signal })
    addEventListener('resize', closeEmpty, { signal })
    document.documentElement.append(host)
    open(items, [], position.x, position.y)
  })
}
