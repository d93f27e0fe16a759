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
