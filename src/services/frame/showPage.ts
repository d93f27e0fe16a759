import { html } from 'hono/html'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import type { Call } from './Service'

export interface BrowserPage {
  title: string
  paragraphs: readonly string[]
  /** An address of the application, which the page opens at once. */
  launchUrl?: string
  /** It is shown in a dialog of the application. No other page may stand in a frame. */
  isEmbedded?: boolean
}

const loadsNothing = "default-src 'none'; style-src 'unsafe-inline'"

const embeddedStyle = html`<style>
html { height: 100%; display: grid; align-items: center; background: #232630; color: #dfe1e8; color-scheme: dark }
body { margin: 0 auto; padding: 1em 2em; font-size: 15px; user-select: none }
h1 { margin: 0; color: white; font-size: 20px }
p { margin: 0.7em 0 0 }
</style>`

/** A page for the person's own browser. It loads and runs nothing. */
export function showPage(call: Call, page: BrowserPage, status: ContentfulStatusCode = 200) {
  const { title, paragraphs, launchUrl, isEmbedded } = page
  const policy = isEmbedded ? loadsNothing : `${loadsNothing}; frame-ancestors 'none'`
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
</html>`
  return call.html(text, status, { 'Content-Security-Policy': policy, 'Referrer-Policy': 'no-referrer' })
}
