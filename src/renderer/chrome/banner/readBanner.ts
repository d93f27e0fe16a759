import type { MessagingBanner } from '../../stores/useUiOptionsStore'

const webSchemes = ['http:', 'https:', 'mailto:']

/**
 * What may be drawn of a banner. It comes from outside: anything but a text would end the page, and an address of
 * another scheme could start a program.
 */
export function readBanner({ text, link }: NonNullable<MessagingBanner['data']>) {
  const message = typeof text === 'string' ? text : ''
  if (!link) return { message }
  const address = typeof link.url === 'string' ? URL.parse(link.url) : null
  if (!address || !webSchemes.includes(address.protocol)) {
    console.error('Invalid URL provided for banner link:', link.url)
    return { message }
  }
  const label = typeof link.text === 'string' && link.text ? link.text : address.href
  return { message, link: { label, address: address.href } }
}
