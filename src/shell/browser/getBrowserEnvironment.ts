/** What the browser finds in its environment in place of what we found in ours. */
export function getBrowserEnvironment(): NodeJS.ProcessEnv {
  // On Linux the very first colour of a window comes from the desktop's toolkit.
  return { GTK_THEME: 'Adwaita:dark', ...getUnicodeLocale() }
}

/** With any other character set, the browser drops files whose names have an umlaut, without a word. */
function getUnicodeLocale(): NodeJS.ProcessEnv {
  const { LC_ALL, LC_CTYPE, LANG } = process.env
  if (process.platform !== 'linux' || /utf-?8/i.test(LC_ALL || LC_CTYPE || LANG || '')) return {}
  return { LC_ALL: undefined, LC_CTYPE: 'C.UTF-8', LANG: LC_ALL || LANG }
}
