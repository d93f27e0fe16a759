import { hash } from 'node:crypto'
import { html, raw } from 'hono/html'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import type { Call } from './Service'

export interface BrowserPage {
  title: string
  paragraphs: readonly string[]
  /** An address of the application, which the page opens at once. */
  launchUrl?: string
  /** It is shown in a dialog of the application. No other page may stand in a frame. */
  isEmbedded?: boolean
  /** For a dialog that has no button of its own: the page gets one, which posts this to its window. */
  closeMessage?: string
}

const loadsNothing = "default-src 'none'; style-src 'unsafe-inline'"

const embeddedStyle = html`<style>
html { height: 100%; display: grid; align-items: center; background: #232630; color: #dfe1e8; color-scheme: dark }
body { margin: 0 auto; padding: 1em 2em; font-size: 15px; user-select: none }
h1 { margin: 0; color: white; font-size: 20px }
p { margin: 0.7em 0 0 }
button { margin-top: 1.5em; padding: 0.5em 2em; border: 0; border-radius: 8px; background: #111218; color: #ffc82e; font: inherit }
</style>`

const closeScript = "document.querySelector('button').onclick = event => postMessage(event.target.value, '*')"
const allowsCloseScript = `script-src 'sha256-${hash('sha256', closeScript, 'base64')}'`

/** A page for the person's own browser. It loads nothing, and runs nothing but its close button. */
export function showPage(call: Call, page: BrowserPage, status: ContentfulStatusCode = 200) {
  const { title, paragraphs, launchUrl, isEmbedded, closeMessage } = page
  const rules = [loadsNothing, closeMessage && allowsCloseScript, !isEmbedded && "frame-ancestors 'none'"]
  const policy = rules.filter(Boolean).join('; ')
  const text = html`<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="color-scheme" content="light dark">
${launchUrl && html`<meta http-equiv="refresh" content="0; url=${launchUrl}">`}
<title>${title} – Verbolo</title>
<style>body { font: 18px/1.5 system-ui, sans-serif; max-width: 32em; margin: 15vh auto; padding: 0 1em }</style>
${isEmbedded && embeddedStyle}
<h1>${title}</h1>
${paragraphs.map(paragraph => html`<p>${paragraph}</p>`)}
${launchUrl && html`<p><a href="${launchUrl}">Return to Verbolo</a></p>`}
${closeMessage && html`<button value="${closeMessage}">Close</button><script>${raw(closeScript)}</script>`}
</html>`
  return call.html(text, status, { 'Content-Security-Policy': policy, 'Referrer-Policy': 'no-referrer' })
}
