import { join } from 'node:path'
import { serveStatic } from '@hono/node-server/serve-static'
import type { HelpTarget, PageName } from '../../protocols/helpPages'
import type { Call, Service } from '../frame/Service'
import { type BrowserPage, showPage } from '../frame/showPage'
import { releaseNotes } from './releaseNotes'
import { groupShortcuts } from './shortcuts'
import { topics } from './topics'

const withoutSite = 'This copy of Verbolo runs on your computer alone, without its maker’s web site.'
const addressOf = (target: HelpTarget | PageName) => `/redirect.asp?target=${target}`
const toHelp = { text: 'All help', address: addressOf('ProductHelp') }
const notes = releaseNotes.map(({ version, changes }) => ({ title: `Version ${version}`, changes }))

const pages: Readonly<Partial<Record<HelpTarget | PageName, BrowserPage>>> = {
  ...Object.fromEntries(
    topics.flatMap(({ title, paragraphs, targets }) =>
      targets.map(target => [target, { title, paragraphs, links: [toHelp] }]),
    ),
  ),
  ProductHelp: {
    title: 'Verbolo Help',
    sections: topics,
    hasContents: true,
    links: [
      { text: 'Keyboard shortcuts', address: addressOf('keyboard_shortcut_help') },
      { text: 'What’s new', address: addressOf('releaseNotesAll') },
    ],
  },
  MyAccountUrl: {
    title: 'Your account',
    paragraphs: [
      withoutSite,
      'You are signed in under your login name. There is nothing to manage or to pay.',
    ],
  },
  onboardingVideoIframeSrc: {
    title: topics[0].title,
    paragraphs: topics[0].paragraphs,
    // `npm run film` makes it anew.
    film: 'basics',
    isEmbedded: true,
  },
  releaseNotesLatest: { ...notes[0], isEmbedded: true },
  releaseNotesAll: { title: 'What’s new in Verbolo', sections: notes, links: [toHelp] },
  kelvistaMarketingIframeSrc: {
    title: 'Kelvista isn’t installed',
    paragraphs: [
      'Kelvista is a video editor. Once it is on this computer, Verbolo can hand your project over to it and keep the two in step.',
      'Until then, export a file: any video editor can open that.',
    ],
    isEmbedded: true,
    closeMessage: 'KelvistaPopupClose',
  },
  downloadKelvista: {
    title: 'Kelvista has to be newer',
    paragraphs: [
      `${withoutSite} Please get the newest Kelvista where you got yours.`,
      'Until then, export a file: any video editor can open that.',
    ],
  },
  elevenlabs_voice_retirement: {
    title: 'No voice will go',
    paragraphs: ['The voices are on your own computer, and stay there.'],
    links: [toHelp],
  },
  avatar_retirement: {
    title: 'No avatar will go',
    paragraphs: ['The avatars are drawn on your own computer, and stay there.'],
    links: [toHelp],
  },
  debugMenuFeatureSwitchHelp: {
    title: 'Feature switches',
    paragraphs: [
      'A line such as “verbolo-production-verboloCli=true” in the file “~/.config/verbolo/.env” switches a feature on from the next start.',
    ],
  },
  LearnMoreVCRedist: {
    title: 'A part of Windows is missing',
    paragraphs: [
      'Verbolo needs the Microsoft Visual C++ Redistributable, which Microsoft offers for download. Install it, and start Verbolo again.',
    ],
  },
  ProductFeedback: {
    title: 'Feedback',
    paragraphs: [withoutSite, 'Nothing is sent from here. Please tell whoever gave you the application.'],
    links: [toHelp],
  },
}
const missingPage: BrowserPage = {
  title: 'This page isn’t available',
  paragraphs: [withoutSite],
  links: [toHelp],
}

/** Where the links to the maker's web site lead. */
export const helpService: Service = (routes, { shortcuts }) => {
  const shortcutPage: BrowserPage = {
    title: 'Keyboard Shortcuts',
    paragraphs: [
      'They work while no menu, dialog or text field has the keyboard. F10 opens the menus, where the arrows, Enter and Escape work.',
    ],
    sections: groupShortcuts(shortcuts),
    links: [toHelp],
  }
  const answers = new Map(Object.entries({ ...pages, keyboard_shortcut_help: shortcutPage }))
  routes.get(
    '/redirect.asp',
    call => showPage(call, answers.get(call.req.query('target') ?? '') ?? missingPage),
    { access: 'anyone' },
  )
  for (const name of ['basics.webm', 'basics.vtt']) {
    const send = serveStatic({ path: join(import.meta.dirname, name) })
    const answer = async (call: Call) => (await send(call, async () => {})) ?? call.notFound()
    routes.get(`/${name}`, answer, { access: 'anyone' })
  }
}
