import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { raw } from 'hono/html'

const { resolve } = createRequire(import.meta.url)

/** The pages of the services look like the application: its colours, and its font, which is part of the page. */
export const renderStyle = (isEmbedded = false) =>
  raw(`<style>${embedFonts()}${commonStyle}${isEmbedded ? embeddedStyle : ''}</style>`)

const commonStyle = `
html { background: #232630; color: #dfe1e8; color-scheme: dark; font: 17px/1.5 Figtree, system-ui, sans-serif; scrollbar-color: #fff6 #0000 }
body { margin: 0 }
main { max-width: 34em; margin: 15vh auto; padding: 0 1.5em }
main:has(section) { margin-top: 3em }
h1, h2 { margin: 0; color: white; font-weight: 600; line-height: 1.3 }
h1 { font-size: 2em }
h2 { margin-top: 2em; font-size: 1.2em }
p, ul, nav { margin: 0.7em 0 0 }
ul { padding-left: 1.2em }
li { margin-top: 0.5em }
li::marker, a { color: #ffc82e }
a { text-decoration: none }
a:hover { text-decoration: underline }
:focus-visible { outline: 2px solid #ffc82e; outline-offset: 2px; border-radius: 2px }
section + p { margin-top: 2em }
nav { columns: 13em }
table { width: 100%; margin-top: 0.5em; border-collapse: collapse }
td { padding: 0.4em 0; border-bottom: 1px solid #fff2 }
td + td { padding-left: 1em; color: white; text-align: right }
`

/** In a dialog of the application. A film fills it, and the text lies below. */
const embeddedStyle = `
html { font-size: 16px; user-select: none }
body { display: grid; align-content: center; min-height: 100vh }
main { margin: 0 auto; padding: 1.5em 2em }
h1 { font-size: 1.25em }
html:has(video) { scrollbar-width: none }
video { width: 100vw; height: 100vh }
button { height: 34px; margin-top: 1.5em; padding: 0 2em; border: 0; border-radius: 8px; background: #0000008c; color: white; font: inherit }
button:hover { background: black }
`

function embedFonts(): string {
  const embed = (weight: number) => {
    const font = readFileSync(
      resolve(`@fontsource/figtree/files/figtree-latin-${weight}-normal.woff2`),
      'base64',
    )
    return `@font-face { font-family: Figtree; font-weight: ${weight}; src: url(data:font/woff2;base64,${font}) }`
  }
  try {
    return [400, 600].map(embed).join('')
  } catch {
    // The system's own font serves as well.
    return ''
  }
}
