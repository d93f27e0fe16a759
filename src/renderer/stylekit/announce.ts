/** Long enough for a screen reader to take the text over, short enough not to be met while reading the page. */
const announcementLifetimeMs = 3000
const regionNoticedMs = 100

function findRegion(): HTMLElement {
  const id = 'announcements'
  const existing = document.getElementById(id)
  if (existing) return existing
  const region = document.createElement('div')
  region.id = id
  region.setAttribute('aria-live', 'polite')
  Object.assign(region.style, {
    position: 'fixed',
    width: '1px',
    height: '1px',
    overflow: 'hidden',
    clipPath: 'inset(50%)',
    whiteSpace: 'nowrap',
  })
  document.body.append(region)
  return region
}

/** Lets screen readers say a text that nobody sees. */
export function announce(text: string): void {
  const region = findRegion()
  const line = document.createElement('p')
  line.textContent = text
  // Screen readers only tell what is added to a region that they know already.
  setTimeout(() => region.append(line), regionNoticedMs)
  setTimeout(() => line.remove(), regionNoticedMs + announcementLifetimeMs)
}
