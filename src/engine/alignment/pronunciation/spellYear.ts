/** Writes "1955" as it is said if it is a year, for eSpeak NG takes it for a count. */
export function spellYear(word: string, language: string): string | undefined {
  const [, century, year, ending] = /^(1[1-9]|20)(\d\d)((?:'?s)?)$/.exec(word) ?? []
  if (!century) return undefined
  if (language === 'en')
    return year === '00' ? `${century} hundred${ending}` : `${century} ${year.replace(/^0/, 'oh ')}${ending}`
  if (language === 'de' && century < '20') return `${century} hundert ${Number(year) || ''}`
  return language === 'nl' ? `${century} ${year}` : undefined
}
