/** For text between tags, or between double quotes in them. */
export const escapeMarkup = (text: string) => text.replace(/[&<>"]/g, sign => `&#${sign.charCodeAt(0)};`)
