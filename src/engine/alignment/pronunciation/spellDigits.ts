/** Numbers of telephones and cards are said digit by digit, for eSpeak NG would count them. In English "0" is also "oh". */
export function spellDigits(word: string, language: string): string[] {
  const digits = word.replaceAll('-', '')
  // "300" is hardly a number of that kind.
  if (!/^(?!\d\d?0+$)\d{3,}$/.test(digits)) return []
  const spelt = [...digits].join(' ')
  return language === 'en' && digits.includes('0') ? [spelt, spelt.replaceAll('0', 'oh')] : [spelt]
}
