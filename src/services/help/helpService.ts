import type { Service } from '../frame/Service'
import { type BrowserPage, showPage } from '../frame/showPage'

const withoutSite = 'This copy of Verbolo runs on your computer alone, without its maker’s web site.'
const whereHelpIs =
  'The menus show every command with its keys, and the file README.md in the application’s folder tells the rest.'

const pages = new Map<string, BrowserPage>(
  Object.entries({
    MyAccountUrl: {
      title: 'Your account',
      paragraphs: [
        withoutSite,
        'You are signed in under your login name. There is nothing to manage or to pay.',
      ],
    },
    ProductHelp: { title: 'Help', paragraphs: [withoutSite, whereHelpIs] },
    keyboard_shortcut_help: { title: 'Keyboard shortcuts', paragraphs: [withoutSite, whereHelpIs] },
    TechnicalSupport: {
      title: 'Support',
      paragraphs: [withoutSite, 'Please turn to whoever gave you the application.'],
    },
    LearnMoreShareData: {
      title: 'Crash reports and analytics',
      paragraphs: [withoutSite, 'Nothing is sent from here, whether the box is ticked or not.'],
    },
    onboardingVideoIframeSrc: {
      title: 'The basics, in place of the video',
      paragraphs: [
        'Drop a recording on the window, or record one, and its words appear.',
        'Select some words and press Delete: their sound goes with them. Space plays, and Ctrl+Z takes a step back.',
        'A double click lets you type. Ctrl+S saves your project, and Ctrl+E exports the sound.',
        'The question mark at the top explains the buttons.',
      ],
      isEmbedded: true,
    },
    releaseNotesLatest: {
      title: 'There are no release notes here',
      paragraphs: [withoutSite, whereHelpIs],
      isEmbedded: true,
    },
    kelvistaMarketingIframeSrc: {
      title: 'Kelvista isn’t installed',
      paragraphs: [
        'Kelvista is a video editor. Once it is on this computer, Verbolo can hand your project over to it and keep the two in step.',
        'Until then, export a file: any video editor can open that.',
      ],
      isEmbedded: true,
      closeMessage: 'KelvistaPopupClose',
    },
    ProductFeedback: {
      title: 'Feedback',
      paragraphs: [withoutSite, 'Nothing is sent from here. Please tell whoever gave you the application.'],
    },
  }),
)
const missingPage: BrowserPage = { title: 'This page isn’t available', paragraphs: [withoutSite] }

/** Where the links to the maker's web site lead. */
export const helpService: Service = routes => {
  routes.get(
    '/redirect.asp',
    call => showPage(call, pages.get(call.req.query('target') ?? '') ?? missingPage),
    {
      access: 'anyone',
    },
  )
}
