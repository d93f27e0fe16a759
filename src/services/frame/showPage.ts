import { html } from 'hono/html'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import type { Call } from './Service'

export interface BrowserPage {
  title: string
  paragraphs: readonly string[]
  /** An address of the application, which the page opens at once. */
  launchUrl?: string
}

const policy = "default-src 'none'; style-src 'unsafe-inline'; frame-ancestors 'none'"

/** A page for the person's own browser. It loads and runs nothing. */
export function showPage(call: Call, page: BrowserPage, status: ContentfulStatusCode = 200) {
  const { title, paragraphs, launchUrl } = page
  const text = html`<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="color-scheme" content="light dark">
${launchUrl && html`<meta http-equiv="refresh" content="0; url=${launchUrl}">`}
<title>${title} – Verbolo</title>
<style>body { font: 18px/1.5 system-ui, sans-serif; max-width: 32em; margin: 15vh auto; padding: 0 1em }</style>
<h1>${title}</h1>
${paragraphs.map(paragraph => html`<p>${paragraph}</p>`)}
${launchUrl && html`<p><a href="${launchUrl}">Return to Verbolo</a></p>`}
</html>`
  return call.html(text, status, { 'Content-Security-Policy': policy, 'Referrer-Policy': 'no-referrer' })
}
