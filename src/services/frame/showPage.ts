import { hash } from 'node:crypto'
import { html, raw } from 'hono/html'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import { renderStyle } from './pageStyle'
import type { Call } from './Service'

export interface PageSection {
  readonly title: string
  readonly paragraphs?: readonly string[]
  readonly changes?: readonly string[]
  /** Of a table with two columns. */
  readonly rows?: readonly (readonly [what: string, keys: string])[]
}

export interface BrowserPage extends PageSection {
  sections?: readonly PageSection[]
  /** Begins with a list of its sections. */
  hasContents?: boolean
  /** At its end, to other pages of this service. */
  links?: readonly { readonly text: string; readonly address: string }[]
  /** Stands above all else. This service has it under the name, with its captions beside it. */
  film?: string
  /** An address of the application, which the page opens at once. */
  launchUrl?: string
  /** It is shown in a dialog of the application. No other page may stand in a frame. */
  isEmbedded?: boolean
  /** For a dialog that has no button of its own: the page gets one, which posts this to its window. */
  closeMessage?: string
}

const loadsNothing = "default-src 'none'; style-src 'unsafe-inline'; font-src data:"

const allowsFilm = "media-src 'self'"

const closeScript = "document.querySelector('button').onclick = event => postMessage(event.target.value, '*')"
const allowsCloseScript = `script-src 'sha256-${hash('sha256', closeScript, 'base64')}'`

/** A page for the person's own browser. It loads nothing but its film, and runs nothing but its close button. */
export function showPage(call: Call, page: BrowserPage, status: ContentfulStatusCode = 200) {
  const { title, sections = [], hasContents, links = [], launchUrl, isEmbedded, closeMessage, film } = page
  const rules = [
    loadsNothing,
    film && allowsFilm,
    closeMessage && allowsCloseScript,
    !isEmbedded && "frame-ancestors 'none'",
  ]
  const policy = rules.filter(Boolean).join('; ')
  const text = html`<!doctype html>
<html lang="en">
<meta charset="utf-8">
${launchUrl && html`<meta http-equiv="refresh" content="0; url=${launchUrl}">`}
<title>${title} – Verbolo</title>
${renderStyle(isEmbedded)}
${film && html`<video controls src="/${film}.webm"><track default kind="captions" srclang="en" label="English" src="/${film}.vtt"></video>`}
<main${film && html` tabindex="0" aria-label="${title}"`}>
<h1>${title}</h1>
${showContent(page)}
${hasContents && html`<nav>${sections.map((section, index) => html`<a href="#${index}">${section.title}</a><br>`)}</nav>`}
${sections.map((section, index) => html`<section id="${index}"><h2>${section.title}</h2>${showContent(section)}</section>`)}
${links.length > 0 && html`<p>${links.map(({ text, address }) => html`<a href="${address}">${text}</a> &ensp; `)}</p>`}
${launchUrl && html`<p><a href="${launchUrl}">Return to Verbolo</a></p>`}
${closeMessage && html`<button value="${closeMessage}">Close</button><script>${raw(closeScript)}</script>`}
</main>
</html>`
  return call.html(text, status, { 'Content-Security-Policy': policy, 'Referrer-Policy': 'no-referrer' })
}

const showContent = ({ paragraphs = [], changes = [], rows = [] }: PageSection) => html`
${paragraphs.map(paragraph => html`<p>${paragraph}</p>`)}
${changes.length > 0 && html`<ul>${changes.map(change => html`<li>${change}</li>`)}</ul>`}
${rows.length > 0 && html`<table>${rows.map(([what, keys]) => html`<tr><td>${what}</td><td>${keys}</td></tr>`)}</table>`}`
